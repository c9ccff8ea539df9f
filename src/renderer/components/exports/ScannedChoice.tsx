import { t } from '../../i18n';
import { type ReadingChoice, stopPagesOf } from '../../state/exports/reading';
import { Checkbox, Field, type Option, Row, Select } from '../kit/fields';
import { NumberField } from '../kit/NumberField';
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
  return (
    <>
      <Checkbox
        label={t('Reconnaître le texte de toutes les pages (OCR, texte du PDF ignoré)')}
        title={t(
          'Chaque page est lue comme une page numérisée : le texte du PDF est laissé de côté et remplacé par celui reconnu sur l’image (texte mal codé, caractères illisibles). Le document ouvert n’est pas modifié.',
        )}
        checked={forceOcr}
        onChange={forceOcr => onChange({ forceOcr })}
      />
      <Row>
        {!forceOcr && (
          <Field label={t('Pages numérisées')}>
            <Select
              title={t(
                'Pages sans texte (numérisées) : leur texte peut être reconnu pendant la conversion, sans modifier le document.',
              )}
              value={scanned}
              options={choices}
              onChange={scanned => onChange({ scanned })}
            />
          </Field>
        )}
        {!forceOcr && scanned === 'stop' && (
          <Field label={t('Premières pages examinées')}>
            <NumberField
              aria-label={t('Nombre de premières pages examinées')}
              title={t('La conversion s’arrête si toutes ces premières pages sont sans texte (document numérisé).')}
              min={1}
              max={10}
              value={stopPages}
              onChange={stopPages => onChange({ stopPages: stopPagesOf(stopPages) })}
            />
          </Field>
        )}
        {(forceOcr || scanned === 'ocr') && (
          <Field label={t('Langue')}>
            <OcrLanguageSelect value={language} onChange={language => onChange({ language })} />
          </Field>
        )}
      </Row>
    </>
  );
}
