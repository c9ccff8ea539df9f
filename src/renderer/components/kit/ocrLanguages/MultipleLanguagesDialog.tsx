import './MultipleLanguagesDialog.css';
import { useState } from 'react';
import { ocrLanguageName } from '../../../../core/ocr/languages/ocrLanguages';
import { t } from '../../../i18n';
import { Button } from '../controls/Button';
import { Checkbox } from '../controls/fields';
import { Dialog } from '../dialogs/Dialog';

/** Each further language makes the reading slower and less sure. */
const MAX_LANGUAGES = 4;

interface MultipleLanguagesDialogProps {
  /** As codes. */
  available: readonly string[];
  initial: readonly string[];
  onClose(): void;
  /** In the order in which they were ticked. */
  onDone(codes: readonly string[]): void;
}

export function MultipleLanguagesDialog({ available, initial, onClose, onDone }: MultipleLanguagesDialogProps) {
  const [chosen, setChosen] = useState(() => initial.filter(code => available.includes(code)));
  const isFull = chosen.length >= MAX_LANGUAGES;
  return (
    <Dialog
      title={t('Plusieurs langues')}
      onClose={onClose}
      answer={{
        label: t('OK'),
        give: () => onDone(chosen),
        refusal: !chosen.length && t('Cochez au moins une langue.'),
      }}
      aside={<p className="hint">{chosen.map(ocrLanguageName).join(' + ')}</p>}
    >
      <p className="hint">
        {t(
          'Langues présentes dans les documents, lues ensemble ({max} au plus) : la première cochée est la principale. Moins il y en a, plus la lecture est rapide et sûre.',
          { max: MAX_LANGUAGES },
        )}
      </p>
      <div>
        <Button disabled={!chosen.length} onClick={() => setChosen([])}>
          {t('Désélectionner tout')}
        </Button>
      </div>
      <div className="ocr-languages">
        {available.map(code => {
          const others = chosen.filter(other => other !== code);
          const isChosen = others.length < chosen.length;
          return (
            <Checkbox
              key={code}
              label={ocrLanguageName(code)}
              checked={isChosen}
              disabled={isFull && !isChosen}
              onChange={checked => setChosen(checked ? [...others, code] : others)}
            />
          );
        })}
      </div>
    </Dialog>
  );
}
