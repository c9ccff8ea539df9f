/*
 * Shows the font, size, colour, bold and italic of one text style in a labelled row. It keeps no
 * state: each control passes one changed field through `change`, which sends the complete style
 * on.
 */
import { TEXT_SIZES, TOC_FONTS, type TocStyle } from '../../../../core/pages/toc/tocOptions';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { ColorInput } from '../../kit/controls/ColorInput';
import { Checkbox, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';

const FONTS = TOC_FONTS.map(value => ({ value, label: value }));
/**
 * The bounds within which a typed size is brought before it is sent.
 */
const [LEAST_SIZE, MOST_SIZE] = TEXT_SIZES;

interface StyleFieldsProps {
  label: string;
  value: TocStyle;
  onChange(style: TocStyle): void;
}

/** Of the title, or of the lines of one level. */
export function StyleFields({ label, value, onChange }: StyleFieldsProps) {
  // The unchanged fields are copied in, so the receiver can replace its style outright.
  const change = (fields: Partial<TocStyle>) => onChange({ ...value, ...fields });
  // The size field goes down to 0 although the least size is higher, because 0 has to get through
  // to be ignored. Other values are clamped, and `aria-valuemin` announces the real lower bound.
  return (
    <Row role="group" aria-label={label}>
      <span>{label}</span>
      <Select
        aria-label={t('{label} : police', { label })}
        value={value.font}
        options={FONTS}
        onChange={font => change({ font })}
      />
      <NumberField
        aria-label={t('{label} : taille', { label })}
        style={{ width: 64 }}
        value={value.size}
        min={0}
        max={MOST_SIZE}
        aria-valuemin={LEAST_SIZE}
        // An empty field leaves the size as it is.
        onChange={size => size && change({ size: clamp(size, LEAST_SIZE, MOST_SIZE) })}
      />
      <ColorInput
        aria-label={t('{label} : couleur', { label })}
        value={value.color}
        onChange={color => change({ color })}
      />
      <Checkbox label={t('Gras')} checked={value.bold} onChange={bold => change({ bold })} />
      <Checkbox label={t('Italique')} checked={value.italic} onChange={italic => change({ italic })} />
    </Row>
  );
}
