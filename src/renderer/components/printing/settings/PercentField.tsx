import { NumberField, type NumberFieldProps } from '../../kit/NumberField';

export const PercentField = (props: NumberFieldProps) => (
  <span className="length-input">
    <NumberField {...props} />%
  </span>
);
