/*
 * Draws the controls for the page layout and for ruled tables, and holds no state of its own. The
 * value is normalised at each render, so that an undefined one also yields a layout and a tables
 * flag to show. Each change hands the parent a whole detection, the normalised one with a single
 * field replaced.
 */
import { normalizeDetection, OCR_LAYOUTS, type OcrDetection } from '../../../../core/ocr/ocrDetection';
import { t } from '../../../i18n';
import { Checkbox, Field, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';

interface DetectionFieldsProps {
  value: OcrDetection | undefined;
  onChange(detection: OcrDetection): void;
  legend?: string;
}

/** How the pages to recognise are laid out. */
export function DetectionFields({ value, onChange, legend = t('Détection') }: DetectionFieldsProps) {
  const detection = normalizeDetection(value);
  const { layout, tables } = detection;
  // An id that the list doesn't have gives an empty hint instead of an exception.
  const hint = OCR_LAYOUTS.find(({ id }) => id === layout)?.hint ?? '';
  return (
    <Section icon="image" title={legend}>
      <Field label={t('Mise en page')} hint={t(hint)}>
        <Select
          value={layout}
          options={OCR_LAYOUTS.map(({ id, label }) => ({ value: id, label: t(label) }))}
          onChange={layout => onChange({ ...detection, layout })}
        />
      </Field>
      <Checkbox
        label={t('Tableaux tracés : traits effacés avant la lecture, texte rangé case par case')}
        title={t(
          'Les traits des tableaux quadrillés sont effacés avant la lecture (sinon des lignes entières du tableau peuvent être perdues) ; le texte lu est rangé case par case.',
        )}
        checked={tables}
        onChange={tables => onChange({ ...detection, tables })}
      />
    </Section>
  );
}
