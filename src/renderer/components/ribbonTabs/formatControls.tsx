// What the two groups of formats are made of.
import './ribbonTabs.css';
import type { ReactNode } from 'react';
import { PALETTE } from '../../../core/comments/palette';
import { hexOf, type Rgb, sameColor } from '../../../core/geometry/color';
import { t, ts } from '../../i18n';
import { classes } from '../kit/classes';
import { MoreColors } from '../kit/controls/ColorPicker';
import { type Option, optionsOf, Select } from '../kit/controls/fields';

interface FormatRowsProps {
  hasDoc: boolean;
  /** Why nothing can be changed. */
  refusal?: string | undefined;
  children: ReactNode;
}

/** Text that is being typed on a page stays open while the focus is in here. */
export const FormatRows = ({ hasDoc, refusal, children }: FormatRowsProps) => (
  <fieldset className="format-rows" disabled={!hasDoc || !!refusal} title={refusal}>
    {children}
  </fieldset>
);

interface ListFieldProps<Value> {
  caption?: string;
  /** For one without a caption. */
  name?: string;
  title: string;
  disabled?: boolean;
  value: Value;
  options: readonly Option<Value>[];
  onChange(value: NoInfer<Value>): void;
}

export const ListField = <Value,>({ caption, name, title, ...list }: ListFieldProps<Value>) => (
  <label className="ribbon-field" title={title}>
    {caption && <span>{caption}</span>}
    <Select aria-label={name ?? caption} {...list} />
  </label>
);

/** Undefined stands for the usual spacing. */
export const lineSpacings = (usual = t('Interligne 1,2 (habituel)')): Option<number | undefined>[] => [
  { value: undefined, label: usual },
  { value: 1, label: t('Interligne simple') },
  { value: 1.15, label: t('Interligne 1,15') },
  { value: 1.5, label: t('Interligne 1,5') },
  { value: 2, label: t('Interligne double') },
];

export const ALIGNMENTS = optionsOf({
  left: ts('À gauche', 'À gauche (alignement)'),
  center: t('Centré'),
  right: ts('À droite', 'À droite (alignement)'),
  justify: t('Justifié'),
});

interface SwatchRowProps<Color extends Rgb | null> {
  label: string;
  /** Null stands for no colour at all. */
  swatches: readonly { name: string; color: Color }[];
  titleOf?(name: string): string;
  value: Rgb | null;
  onChange(color: Color): void;
}

/** Buttons and no radio inputs: the ribbon's arrows pass through them without choosing. */
export function SwatchRow<Color extends Rgb | null>(props: SwatchRowProps<Color>) {
  const { label, swatches, titleOf = name => name, value, onChange } = props;
  return (
    <div className="colors" role="radiogroup" aria-label={label}>
      {swatches.map(({ name, color }) => {
        const isChosen = color && value ? sameColor(color, value) : color === value;
        return (
          // biome-ignore lint/a11y/useSemanticElements: see above
          <button
            key={name}
            type="button"
            role="radio"
            aria-checked={isChosen}
            className={classes('swatch', isChosen && 'chosen')}
            style={color ? { background: hexOf(color) } : undefined}
            aria-label={t(name)}
            title={titleOf(t(name))}
            onClick={() => onChange(color)}
          >
            {!color && '∅'}
          </button>
        );
      })}
    </div>
  );
}

interface SwatchesProps extends Omit<SwatchRowProps<Rgb>, 'swatches' | 'value'> {
  otherLabel: string;
  value: Rgb;
}

/** The usual colours, and any other. */
export const Swatches = ({ otherLabel, ...row }: SwatchesProps) => (
  <div className="colors">
    <SwatchRow swatches={PALETTE} {...row} />
    <MoreColors
      label={otherLabel}
      value={row.value}
      inPalette={PALETTE.some(({ color }) => sameColor(color, row.value))}
      onChange={row.onChange}
    />
  </div>
);
