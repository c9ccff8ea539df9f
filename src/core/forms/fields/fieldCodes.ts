// How files name what can be chosen for a field (ISO 32000-1, tables 166, 189 and 194).
import type { CheckStyle, FieldAppearance, FieldTrigger } from './formField';

export const TRIGGER_KEYS: Readonly<Record<FieldTrigger, string>> = {
  click: 'U',
  enter: 'E',
  exit: 'X',
  focus: 'Fo',
  blur: 'Bl',
};

/** Letters of ZapfDingbats. */
export const CHECK_GLYPHS: Readonly<Record<CheckStyle, string>> = {
  check: '4',
  cross: '8',
  circle: 'l',
  star: 'H',
  diamond: 'u',
  square: 'n',
};

export const BORDER_CODES: Readonly<Record<NonNullable<FieldAppearance['borderStyle']>, string>> = {
  solid: 'S',
  dashed: 'D',
  beveled: 'B',
  inset: 'I',
  underline: 'U',
};
