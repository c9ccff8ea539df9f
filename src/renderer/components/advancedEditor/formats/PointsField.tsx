/*
 * Wraps a number field with a label and the unit pt, for sizes and spaces in points.
 */
import { Field } from '../../kit/controls/fields';
import { NumberField, type NumberFieldProps } from '../../kit/controls/NumberField';

/**
 * The lower limit and the precision are not among the props, so callers cannot change them.
 */
interface PointsFieldProps extends Pick<NumberFieldProps, 'value' | 'onChange' | 'max' | 'step' | 'decimals'> {
  label: string;
}

/**
 * The limit is 200 unless the caller gives another, as the style dialog does with 500 for letter
 * sizes.
 */
export const PointsField = ({ label, max = 200, ...field }: PointsFieldProps) => (
  <Field label={label}>
    <span className="length-input">
      <NumberField min={0} max={max} precision={1} {...field} /> pt
    </span>
  </Field>
);
