/*
 * Shows a button that unfolds two settings of the attachments: the sort order and further file
 * types that may open directly. Both are stored in `attachmentPrefs`. The order is stored as soon
 * as it is chosen, whereas the types stay plain text while they are typed and are parsed and
 * stored when the field loses focus. Enter only takes the focus away, so both ways end in the same
 * `confirm`.
 */
import { useId, useState } from 'react';
import { BLOCKED_ATTACHMENTS, OPENABLE_ATTACHMENTS, parseExtraTypes } from '../../../core/document/canOpenAttachment';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { type AttachmentSorting, attachmentPrefs } from '../../state/attachments/attachmentPrefs';
import { documentState } from '../../state/document/document';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Field, optionsOf, Select } from '../kit/controls/fields';
import { onEnter } from '../kit/keys/onEnter';

/**
 * The labels are translated once, when the module loads.
 */
const SORTINGS = optionsOf<AttachmentSorting>({
  file: t('dans l’ordre du fichier'),
  name: t('par nom'),
  size: t('par taille'),
  type: t('par type'),
});

export function AttachmentOptions() {
  const app = useAppWindow();
  const { sorting } = useSlice(attachmentPrefs);
  // For a portfolio the choice of an order is left out, and only the file types remain.
  const isPortfolio = useSlice(documentState, ({ extras }) => !!extras.portfolio);
  const [isOpen, setIsOpen] = useState(false);
  // Ties the button's `aria-controls` to the group that it unfolds.
  const id = useId();
  return (
    <>
      <Button kind="plain" aria-expanded={isOpen} aria-controls={id} onClick={() => setIsOpen(!isOpen)}>
        {t('Options')}
        <Icon name={isOpen ? 'chevronUp' : 'chevronDown'} className="sign" />
      </Button>
      {isOpen && (
        // biome-ignore lint/a11y/useSemanticElements: a frame is not wanted
        <div id={id} role="group" aria-label={t('Options du volet Pièces jointes')} className="attachment-options">
          {!isPortfolio && (
            <Select
              label={t('Trier')}
              value={sorting}
              options={SORTINGS}
              onChange={sorting => app.set(attachmentPrefs, { sorting })}
            />
          )}
          <ExtraTypes />
        </div>
      )}
    </>
  );
}

function ExtraTypes() {
  const app = useAppWindow();
  // Read from the settings once, on mounting. Folding the options unmounts this part, so the list
  // of refused types is forgotten and the text comes from the settings again next time.
  const [text, setText] = useState(() => app.get(attachmentPrefs).types.join(', '));
  const [refused, setRefused] = useState<readonly string[]>([]);
  // The field is rewritten from what was accepted: types `dwg` and `dxf` then read "dwg, dxf",
  // whatever spacing was typed. Refused ones leave the text and are named in the error instead. A
  // later pass without refusals clears that error.
  function confirm() {
    const parsed = parseExtraTypes(text);
    setText(parsed.types.join(', '));
    setRefused(parsed.refused);
    app.set(attachmentPrefs, { types: parsed.types });
  }
  return (
    <>
      <Field
        label={t('Autres types de fichiers à ouvrir directement (extensions séparées par des virgules)')}
        error={
          refused.length
            ? `${t('Jamais ouverts depuis un PDF (programmes, scripts, macros) :')} ${refused.join(', ')}.`
            : null
        }
      >
        <input
          value={text}
          placeholder="dwg, dxf, odg"
          spellCheck={false}
          onChange={event => setText(event.target.value)}
          onBlur={confirm}
          onKeyDown={onEnter(() => (document.activeElement as HTMLElement).blur())}
        />
      </Field>
      <p className="hint" title={t('Toujours refusés : {join}', { join: [...BLOCKED_ATTACHMENTS].join(', ') })}>
        {`${t('Déjà ouverts :')} ${[...OPENABLE_ATTACHMENTS].join(', ')}. `}
        {t('Les programmes, scripts, raccourcis et documents à macros ne s’ouvrent jamais directement.')}
      </p>
    </>
  );
}
