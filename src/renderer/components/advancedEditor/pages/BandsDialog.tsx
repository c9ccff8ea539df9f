import { useEffect, useState } from 'react';
import type { AdvancedExtras, ExtraBands } from '../../../../core/advancedEditor/additions/advancedExtras';
import { pageBands, setSectionBands } from '../../../../core/advancedEditor/additions/sections';
import { t } from '../../../i18n';
import { additions, changeExtras } from '../../../state/advancedEditor/editorUi';
import { finishTyping } from '../../../state/typing/typing';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Field, Select } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { whenFound } from '../../kit/whenFound';
import type { EditorDialogProps } from '../dialogs';
import { hasPrintedNumbers } from './hasPrintedNumbers';
import { currentSections } from './paper';

const SIZES = [7, 8, 9, 10, 11, 12, 14].map(value => ({ value, label: String(value) }));
const NONE: ExtraBands = { header: '', footer: t('Page {page} sur {pages}'), size: 9 };

/** What a section has, as far as it has something; null is the whole document. */
function startFor(extras: AdvancedExtras, order: readonly string[], first: string, section: number | null) {
  const own = section ? extras.sectionBands?.[first] : undefined;
  const inForce = section === null ? extras.bands : pageBands(extras, order)[order.indexOf(first)]?.bands;
  return { section, ...inForce, follows: !!section && !own, restart: !!own?.restart };
}

/** Headers and footers with page numbers, for the document or one of its sections. */
export function BandsDialog({ onClose }: EditorDialogProps) {
  const app = useAppWindow();
  const extras = app.get(additions);
  const { order, starts, labels, current } = app.get(currentSections);
  const isDivided = starts.length > 1;
  const start = (section: number | null) => startFor(extras, order, order[starts[section ?? 0] ?? 0] ?? '', section);
  const [chosen, setChosen] = useState(() => start(isDivided ? current : null));
  const [isNumbered, setNumbered] = useState(false);
  useEffect(() => whenFound(hasPrintedNumbers(app), setNumbered), [app]);
  const offered = isNumbered ? { ...NONE, footer: '' } : NONE;
  const { section, header, footer, size, follows, restart } = { ...offered, ...chosen };
  const change = (changed: Partial<typeof chosen>) => setChosen({ ...chosen, ...changed });
  const isLater = !!section;

  function apply(bands: ExtraBands | null | undefined) {
    onClose();
    finishTyping(app);
    const isBlank = !!bands && !(bands.header + bands.footer).trim();
    changeExtras(app, extras => setSectionBands(extras, order, section, isBlank ? null : bands, isLater && restart));
  }

  return (
    <Dialog
      title={t('En-tête et pied de page')}
      size="small"
      onClose={onClose}
      answer={{ label: t('OK'), give: () => apply(isLater && follows ? undefined : { header, footer, size }) }}
      aside={(extras.bands || isDivided) && <Button onClick={() => apply(null)}>{t('Retirer')}</Button>}
    >
      {isDivided && (
        <Field label={t('S’applique à')}>
          <Select
            value={section}
            options={[
              { value: null, label: t('Tout le document') },
              ...labels.map((label, value) => ({ value, label })),
            ]}
            onChange={section => setChosen(start(section))}
          />
        </Field>
      )}
      {isLater && (
        <>
          <Checkbox
            label={t('Comme la section précédente')}
            checked={follows}
            onChange={follows => change({ follows })}
          />
          <Checkbox
            label={t('Recommencer la numérotation à 1')}
            checked={restart}
            onChange={restart => change({ restart })}
          />
        </>
      )}
      <Field label={t('En-tête')}>
        <input
          autoFocus
          value={header}
          disabled={follows}
          onChange={({ target }) => change({ header: target.value })}
        />
      </Field>
      <Field label={t('Pied de page')}>
        <input value={footer} disabled={follows} onChange={({ target }) => change({ footer: target.value })} />
      </Field>
      {isNumbered && (
        <p className="hint">
          {t('Les pages ont déjà leur numéro, imprimé dans le document : le pied de page n’en propose pas un second.')}
        </p>
      )}
      <Field label={t('Taille')}>
        <Select value={size} options={SIZES} disabled={follows} onChange={size => change({ size })} />
      </Field>
      <p className="hint">
        {t(
          'Texte centré, répété sur chaque page (pages ajoutées comprises). {page} : numéro de la page ; {pages} : nombre de pages.',
        )}
      </p>
      {isDivided && (
        <p className="hint">
          {t(
            'Saut de section : chaque section peut avoir son en-tête et son pied de page ; une section les reprend de la précédente tant qu’on ne lui en donne pas.',
          )}
        </p>
      )}
    </Dialog>
  );
}
