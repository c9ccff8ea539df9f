import { ocrLanguageLabel } from '../../../core/ocr/languages/ocrLanguages';
import { t } from '../../i18n';
import { type ReadingChoice, stopPagesOf } from '../../state/exports/reading';
import { Fold } from '../kit/controls/Fold';
import { Checkbox, type Option, Row, Select } from '../kit/controls/fields';
import { NumberField } from '../kit/controls/NumberField';
import { OcrLanguageSelect } from '../kit/ocrLanguages/OcrLanguageSelect';

interface ScannedChoiceProps {
  value: ReadingChoice;
  onChange(change: Partial<ReadingChoice>): void;
  /** What it means to keep scans as pictures, where that can be chosen. */
  keepLabel?: string | undefined;
}

/** How an export reads pages that have no text, or all of them. */
export function ScannedChoice({ value, onChange, keepLabel }: ScannedChoiceProps) {
  const { scanned, language, stopPages, forceOcr } = value;
  const choices: Option<ReadingChoice['scanned']>[] = [
    { value: 'ocr', label: t('Reconnaître le texte (OCR)') },
    ...(keepLabel ? [{ value: 'image' as const, label: keepLabel }] : []),
    { value: 'skip', label: t('Ne pas les convertir') },
    { value: 'stop', label: t('Arrêter si les premières pages sont des images') },
  ];
  const everyPage = t('Reconnaître le texte de toutes les pages (OCR, texte du PDF ignoré)');
  const reads = forceOcr || scanned === 'ocr';
  const chosen = forceOcr ? everyPage : String(choices.find(({ value }) => value === scanned)?.label ?? '');
  return (
    <Fold title={t('Pages numérisées')} set={[chosen, ...(reads ? [ocrLanguageLabel(language)] : [])]}>
      <div className="choice-details">
        <Row>
          {!forceOcr && (
            <Select
              aria-label={t('Pages numérisées')}
              title={t(
                'Pages sans texte (numérisées) : leur texte peut être reconnu pendant la conversion, sans modifier le document.',
              )}
              value={scanned}
              options={choices}
              onChange={scanned => onChange({ scanned })}
            />
          )}
          {!forceOcr && scanned === 'stop' && (
            <label>
              {t('Premières pages examinées')}
              <NumberField
                aria-label={t('Nombre de premières pages examinées')}
                title={t('La conversion s’arrête si toutes ces premières pages sont sans texte (document numérisé).')}
                min={1}
                max={10}
                value={stopPages}
                onChange={stopPages => onChange({ stopPages: stopPagesOf(stopPages) })}
              />
            </label>
          )}
          {reads && (
            // biome-ignore lint/a11y/noLabelWithoutControl: it holds the list
            <label>
              {t('Langue')}
              <OcrLanguageSelect value={language} onChange={language => onChange({ language })} />
            </label>
          )}
        </Row>
        <Checkbox
          label={everyPage}
          title={t(
            'Chaque page est lue comme une page numérisée : le texte du PDF est laissé de côté et remplacé par celui reconnu sur l’image (texte mal codé, caractères illisibles). Le document ouvert n’est pas modifié.',
          )}
          checked={forceOcr}
          onChange={forceOcr => onChange({ forceOcr })}
        />
      </div>
    </Fold>
  );
}
