// What the places of a field have in common.
import type { FieldFeatures } from './formField';

type Features = readonly (keyof FieldFeatures)[];

/** Each of its widgets tells them. */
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

/** They are read once its properties open. */
export const DETAILED_FEATURES = ['doNotScroll', 'richText', 'calculation', 'format'] as const satisfies Features;

export const COMMON_FEATURES = [...TOLD_FEATURES, ...DETAILED_FEATURES] as const;
