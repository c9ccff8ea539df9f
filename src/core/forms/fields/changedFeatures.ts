import type { FieldFeatures, FormField } from './formField';

/** Keys of a field that are none of its features. */
const OWN_KEYS: readonly string[] = ['id', 'origin', 'read', 'deleted', 'sameAs'];

export const isSame = (a: unknown, b: unknown): boolean => a === b || JSON.stringify(a) === JSON.stringify(b);

/** What differs from the file, also what is absent by now; all that a new field has. */
export function changedFeatures(field: FormField): ReadonlySet<keyof FieldFeatures> {
  const { read } = field;
  const keys = new Set([...Object.keys(field), ...Object.keys(read ?? {})]) as Set<keyof FieldFeatures>;
  return new Set([...keys].filter(key => !OWN_KEYS.includes(key) && !isSame(field[key], read?.[key])));
}

/** Features that don't show on the page. */
export const UNSEEN: ReadonlySet<keyof FieldFeatures> = new Set<keyof FieldFeatures>([
  'name',
  'tooltip',
  'required',
  'readOnly',
  'visibility',
  'actions',
  'defaultValue',
  'doNotScroll',
  'richText',
  'multiSelect',
  'editable',
  'action',
  'lock',
  'calculation',
]);
