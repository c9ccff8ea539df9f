import { type BaseUnit, convertLength, UNIT_SHORT, UNITS } from '../../../../core/geometry/lengths';
import { clamp } from '../../../../shared/clamp';
import { useMeasureUnit } from '../useMeasureUnit';
import { NumberField, type NumberFieldProps } from './NumberField';

interface LengthInputProps extends Omit<NumberFieldProps, 'step' | 'decimals' | 'precision'> {
  /** The unit of `value`, `min`, `max` and of what `onChange` gets. */
  base: BaseUnit;
  /** The name of the unit follows the field. */
  suffix?: boolean;
}

/** A length, shown and typed in the unit that the user has chosen for the whole program. */
export function LengthInput({ value, base, onChange, min, max, suffix = true, ...rest }: LengthInputProps) {
  const unit = useMeasureUnit();
  const { decimals, step } = UNITS[unit];
  const name = rest['aria-label'];

  /** Outwards, so that the bounds themselves can be reached. */
  const shownBound = (bound: number | undefined, round: (number: number) => number) =>
    bound === undefined ? undefined : round(convertLength(bound, base, unit) * 10 ** decimals) / 10 ** decimals;
  const give = (shown: number) => {
    const length = Number(convertLength(shown, unit, base).toFixed(3));
    onChange(clamp(length, min ?? -Infinity, max ?? Infinity));
  };

  return (
    <span className="length-input">
      <NumberField
        {...rest}
        aria-label={name && `${name} (${UNIT_SHORT[unit]})`}
        value={convertLength(value, base, unit)}
        min={shownBound(min, Math.floor)}
        max={shownBound(max, Math.ceil)}
        step={step}
        decimals={decimals}
        precision={6}
        onChange={give}
      />
      {suffix && UNIT_SHORT[unit]}
    </span>
  );
}
