// What the places of a field have in common.
import type { FieldFeatures } from './formField';

type Features = readonly (keyof FieldFeatures)[];

/** Features that each widget of a field tells. */
export const TOLD_FEATURES = [
  'tooltip',
  'required',
  'readOnly',
  'defaultValue',
  'multiline',
  'password',
  'maxLength',
  'comb',
  'inputFormat',
  'options',
  'optionValues',
  'multiSelect',
  'editable',
] as const satisfies Features;

/** Features that are read once the field's properties open. */
export const DETAILED_FEATURES = ['doNotScroll', 'richText', 'calculation', 'format'] as const satisfies Features;

export const COMMON_FEATURES = [...TOLD_FEATURES, ...DETAILED_FEATURES] as const;
