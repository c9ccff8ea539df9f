import type { Rgb } from '../../../../core/geometry/color';
import type { RedactionStyle } from '../../../../core/redaction/zones';
import { t } from '../../../i18n';
import { MoreColors } from '../../kit/controls/ColorPicker';
import { Field, FieldGroup, Select } from '../../kit/controls/fields';
import { pointOptions, translated } from '../../kit/controls/listOptions';
import { COVER_FONTS, fontId, fontOfId, SIZES } from './coverFonts';

export type CoverLook = Pick<RedactionStyle, 'fill' | 'textColor' | 'size' | 'font'>;

interface LookFieldsProps {
  look: CoverLook;
  onChange(fields: Partial<CoverLook>): void;
}

/** What all zones and a single one can have of their own. */
export function LookFields({ look: { fill, textColor, size, font }, onChange }: LookFieldsProps) {
  const sizes = pointOptions(SIZES, size || 6);
  const color = (label: string, value: Rgb, choose: (color: Rgb) => void) => (
    <FieldGroup label={label}>
      <MoreColors label={label} value={value} inPalette={false} onChange={choose} />
    </FieldGroup>
  );
  return (
    <div className="cover-look">
      {color(t('Couleur du cache'), fill, fill => onChange({ fill }))}
      {color(t('Couleur du texte'), textColor, textColor => onChange({ textColor }))}
      <Field label={t('Taille')}>
        <Select
          value={size}
          options={[{ value: 0, label: t('Ajustée à la zone') }, ...sizes]}
          onChange={size => onChange({ size })}
        />
      </Field>
      <Field label={t('Police')}>
        <Select
          value={fontId(font)}
          options={translated(COVER_FONTS)}
          onChange={id => onChange({ font: fontOfId(id) })}
        />
      </Field>
    </div>
  );
}
