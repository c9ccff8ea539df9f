import './ColorPicker.css';
import { useId } from 'react';
import { PALETTE } from '../../../../core/comments/palette';
import { colorOfHex, hexOf, type NamedColor, type Rgb, sameColor } from '../../../../core/geometry/color';
import { french } from '../../../../core/i18n';
import { t } from '../../../i18n';
import { Icon } from '../../../icons/Icon';
import { classes } from '../classes';
import { IconButton } from './Button';
import { ColorInput } from './ColorInput';

declare global {
  interface Window {
    /** Picks a colour anywhere on the screen; not every system allows it. */
    EyeDropper?: new () => { open(): Promise<{ sRGBHex: string }> };
  }
}

const SWATCHES: readonly NamedColor[] = [
  ...PALETTE,
  { name: french('Gris foncé'), color: [0.2, 0.2, 0.2] },
  { name: french('Gris'), color: [0.5, 0.5, 0.5] },
];

interface ColorProps {
  value: Rgb;
  onChange(color: Rgb): void;
  disabled?: boolean;
}

export function ColorPicker({ value, onChange, disabled }: ColorProps) {
  const inPalette = SWATCHES.some(({ color }) => sameColor(color, value));
  return (
    <div className="colors">
      <Swatches label={t('Couleur')} swatches={SWATCHES} {...{ value, onChange, disabled }} />
      <MoreColors {...{ value, onChange, inPalette, disabled }} />
    </div>
  );
}

interface SwatchesProps<Color> {
  label: string;
  /** Where one has no colour, it stands for that of the text around, or for `none` at all. */
  swatches: readonly { name: string; color: Color; none?: boolean }[];
  titleOf?(name: string): string;
  value: Color;
  onChange(color: Color): void;
  disabled?: boolean | undefined;
}

/** A few colours alone. One that is none of them leaves all unmarked. */
export function Swatches<Color extends Rgb | undefined>(props: SwatchesProps<Color>) {
  const { label, swatches, titleOf = name => name, value, onChange, disabled } = props;
  const group = useId();
  const isChosen = (color: Color) => (color && value ? sameColor(color, value) : color === value);
  return (
    <div className="colors" role="radiogroup" aria-label={label}>
      {swatches.map(({ name, color, none }) => (
        <input
          key={name}
          type="radio"
          name={group}
          className={classes('swatch', none && 'none', isChosen(color) && 'chosen')}
          style={none ? undefined : { backgroundColor: color ? hexOf(color) : 'var(--text)' }}
          aria-label={t(name)}
          title={titleOf(t(name))}
          checked={isChosen(color)}
          disabled={disabled}
          onChange={() => onChange(color)}
        />
      ))}
    </div>
  );
}

interface MoreColorsProps extends ColorProps {
  /** The value is one of the caller's own swatches. */
  inPalette: boolean;
  label?: string;
}

/** Any other colour: from the system's chooser, or from the screen. */
export function MoreColors({ value, onChange, inPalette, disabled, label = t('Autre couleur…') }: MoreColorsProps) {
  const { EyeDropper } = window;
  const take = (hex: string) => {
    const color = colorOfHex(hex);
    if (color) onChange(color);
  };
  return (
    <>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: it holds the chooser */}
      <label
        className={classes('swatch', inPalette ? 'rainbow' : 'chosen')}
        style={inPalette ? undefined : { backgroundColor: hexOf(value) }}
        title={label}
      >
        {inPalette && <Icon name="plus" />}
        <ColorInput aria-label={label} value={hexOf(value)} disabled={disabled} onChange={take} />
      </label>
      {EyeDropper && (
        <IconButton
          icon="eyedropper"
          label={t('Pipette')}
          title={t('Pipette : prendre une couleur à l’écran')}
          disabled={disabled}
          onClick={() =>
            new EyeDropper().open().then(
              ({ sRGBHex }) => take(sRGBHex),
              () => undefined, // left with Escape
            )
          }
        />
      )}
    </>
  );
}
