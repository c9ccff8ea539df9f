// Whether the value of a property has the type that its schema asks for, and how it gets it.

import { parsePdfDate } from '../pdf/dates';
import { STRUCTURES, type Structure, type ValueType } from './schemas';
import { xmpDate } from './xmpEdits';
import type { ListKind, XmpProperty, XmpValue } from './xmpTree';

export type Structures = ReadonlyMap<ValueType, Structure>;

/** What isn't here, and is no structure, is a text: URLs, names, choices. */
const SIMPLE: Readonly<Record<string, RegExp>> = {
  Boolean: /^(True|False)$/,
  Integer: /^[+-]?\d+$/,
  Real: /^[+-]?(\d+\.?\d*|\.\d+)$/,
  Rational: /^\d+\/\d+$/,
  Date: /^\d{4}(-\d\d(-\d\d(T\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:\d\d)?)?)?)?$/,
  MIMEType: /^[-\w.+]+\/[-\w.+]+$/,
  GPSCoordinate: /^\d{1,3},\d{1,2}(,\d{1,2}|\.\d+)[NSEW]$/,
  Category: /^(internal|external)$/,
};

const listTypeOf = (type: ValueType) => {
  const [, kind, itemType] = /^(seq|bag|alt) (.+)$/i.exec(type) ?? [];
  return kind && itemType
    ? { kind: (kind[0]?.toUpperCase() + kind.slice(1).toLowerCase()) as ListKind, itemType }
    : undefined;
};
const isInLanguages = (type: ValueType) => /^lang alt$/i.test(type);

export function isOfType(value: XmpValue, type: ValueType, structures: Structures = STRUCTURES): boolean {
  if (isInLanguages(type)) {
    return value.kind === 'Alt' && value.items.every(item => item.kind === 'text' && item.language !== undefined);
  }
  const list = listTypeOf(type);
  if (list) return value.kind === list.kind && value.items.every(item => isOfType(item, list.itemType, structures));
  const structure = structures.get(type);
  if (!structure) return value.kind === 'text' && (SIMPLE[type]?.test(value.text) ?? true);
  const { namespace, fields, needs = [] } = structure;
  return (
    value.kind === 'structure' &&
    needs.every(name => value.fields.some(field => field.name === name)) &&
    value.fields.every(field => isField(field, namespace, fields.get(field.name), structures))
  );
}

const isField = (field: XmpProperty, namespace: string, type: ValueType | undefined, structures: Structures) =>
  field.namespace === namespace && type !== undefined && isOfType(field.value, type, structures);

/** The value as the type has it; nothing where it can't be. */
export function asType(value: XmpValue, type: ValueType, structures: Structures = STRUCTURES): XmpValue | undefined {
  if (isOfType(value, type, structures)) return value;
  if (isInLanguages(type)) {
    const texts = (itemsOf(value) ?? [value]).filter(item => item.kind === 'text' && item.text.trim());
    const known = texts.filter(({ language }) => language !== undefined);
    const items = known.length ? known : texts.slice(0, 1).map(item => ({ ...item, language: 'x-default' }));
    return items.length ? { kind: 'Alt', items } : undefined;
  }
  const list = listTypeOf(type);
  if (list) {
    const items = (itemsOf(value) ?? [value]).flatMap(item => asType(item, list.itemType, structures) ?? []);
    return items.length ? { kind: list.kind, items } : undefined;
  }
  const structure = structures.get(type);
  if (structure) {
    if (value.kind !== 'structure') return undefined;
    const fields = value.fields.flatMap(field => {
      const fieldType = field.namespace === structure.namespace ? structure.fields.get(field.name) : undefined;
      const mended = fieldType && asType(field.value, fieldType, structures);
      return mended ? { ...field, value: mended } : [];
    });
    return fields.length ? { kind: 'structure', fields } : undefined;
  }
  const texts = (itemsOf(value) ?? [value]).flatMap(item => (item.kind === 'text' ? item.text.trim() : []));
  const text = SIMPLE[type] ? simplified(texts[0] ?? '', type) : texts.join(', ');
  return text ? { kind: 'text', text } : undefined;
}

const itemsOf = (value: XmpValue) => ('items' in value ? value.items : undefined);

function simplified(text: string, type: ValueType): string | undefined {
  if (SIMPLE[type]?.test(text)) return text;
  if (type === 'Boolean') return /^(true|1)$/i.test(text) ? 'True' : /^(false|0)$/i.test(text) ? 'False' : undefined;
  if (type === 'Integer') return /^[+-]?\d+\.\d*$/.test(text) ? String(Math.round(Number(text))) : undefined;
  if (type === 'MIMEType') return /^[-\w.+]+\/[-\w.+]+(?=\s*;)/.exec(text)?.[0];
  const date = type === 'Date' ? parsePdfDate(text) : undefined;
  return date && !Number.isNaN(date.getTime()) ? xmpDate(date) : undefined;
}
