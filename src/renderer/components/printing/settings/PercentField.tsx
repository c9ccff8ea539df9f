/*
 * Hands its props unchanged to a NumberField and shows a percent sign after it.
 */
import { NumberField, type NumberFieldProps } from '../../kit/controls/NumberField';

export const PercentField = (props: NumberFieldProps) => (
  <span className="length-input">
    <NumberField {...props} />%
  </span>
);
