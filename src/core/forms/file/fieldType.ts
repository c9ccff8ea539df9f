import { asName, asNumber, inheritedAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import type { FieldFacts } from '../formWidget';

const flag = (bit: number) => 2 ** (bit - 1);
/** Of a field (ISO 32000-1, tables 221, 226, 228 and 230). */
export const FIELD_FLAGS = {
  readOnly: flag(1),
  required: flag(2),
  multiline: flag(13),
  password: flag(14),
  radio: flag(16),
  pushButton: flag(17),
  combo: flag(18),
  edit: flag(19),
  multiSelect: flag(22),
  doNotScroll: flag(24),
  comb: flag(25),
  /** Radio buttons of one value are on together. */
  inUnison: flag(26),
  /** Of a text. */
  richText: flag(26),
} as const;

export const fieldFlags = (field: PDFDict) => {
  const flags = asNumber(inheritedAt(field, 'Ff')) ?? 0;
  return (name: keyof typeof FIELD_FLAGS) => (flags & FIELD_FLAGS[name]) !== 0;
};

/** Whether the user ticks the field. */
export const isBox = (field: PDFDict) => ['checkbox', 'radio'].includes(fieldType(field));

export function fieldType(field: PDFDict): FieldFacts['type'] {
  const has = fieldFlags(field);
  switch (asName(inheritedAt(field, 'FT'))) {
    case 'Btn':
      return has('pushButton') ? 'button' : has('radio') ? 'radio' : 'checkbox';
    case 'Ch':
      return 'choice';
    case 'Sig':
      return 'signature';
    default:
      return 'text';
  }
}
