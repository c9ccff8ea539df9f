// Properties that PDF/A doesn't know, and how a packet describes them itself (ISO 19005-1, 6.7.8).

import { type Fields, STRUCTURES, type Structure, schemasOf, structuresOf, type ValueType } from './schemas';
import { asType, isOfType, type Structures } from './valueTypes';
import { NAMESPACES } from './xmpEdits';
import type { Prefixes, XmpProperty, XmpValue } from './xmpTree';

interface Described {
  fields: Fields;
  structures: Structures;
}

const isContainer = ({ namespace, name }: XmpProperty) => namespace === NAMESPACES.pdfaExtension && name === 'schemas';

const fieldOf = (value: XmpValue, name: string) =>
  value.kind === 'structure' ? value.fields.find(field => field.name === name)?.value : undefined;
const textOf = (value: XmpValue, name: string) => {
  const field = fieldOf(value, name);
  return field?.kind === 'text' ? field.text.trim() : '';
};
const itemsOf = (value: XmpValue | undefined) => (value && 'items' in value ? value.items : []);

/** The sound descriptions of a packet, each with its namespace. */
const schemasIn = (properties: readonly XmpProperty[]) =>
  properties
    .filter(isContainer)
    .flatMap(({ value }) => itemsOf(value))
    .filter(schema => isOfType(schema, 'Schema'));

function describedBy(schemas: readonly XmpValue[], namespace: string, part: number): Described {
  const own = schemas.filter(schema => textOf(schema, 'namespaceURI') === namespace);
  const types = (items: readonly XmpValue[], key: string) =>
    new Map(items.map((item): [string, ValueType] => [textOf(item, key), textOf(item, 'valueType')]));
  const structures = own
    .flatMap(schema => itemsOf(fieldOf(schema, 'valueType')))
    .map((type): [ValueType, Structure] => [
      textOf(type, 'type'),
      { namespace: textOf(type, 'namespaceURI'), fields: types(itemsOf(fieldOf(type, 'field')), 'name') },
    ]);
  return {
    fields: types(
      own.flatMap(schema => itemsOf(fieldOf(schema, 'property'))),
      'name',
    ),
    structures: new Map([...structuresOf(part), ...structures]),
  };
}

/** The names of properties that are described nowhere, and of those with another type than they should have. */
export function findFaults(properties: readonly XmpProperty[], part: number, ofDocument = properties) {
  const schemas = schemasIn([...properties, ...(ofDocument === properties ? [] : ofDocument)]);
  const undescribed: string[] = [];
  const mistyped: string[] = [];
  for (const { namespace, name, prefix, value } of properties) {
    const known = schemasOf(part).get(namespace)?.get(name);
    const { fields, structures } = known
      ? { fields: undefined, structures: STRUCTURES }
      : describedBy(schemas, namespace, part);
    const type = known ?? fields?.get(name);
    if (!type) undescribed.push(`${prefix}:${name}`);
    else if (!isOfType(value, type, structures)) mistyped.push(`${prefix}:${name}`);
  }
  return { undescribed, mistyped };
}

/** Gives properties the types that they should have, and describes those that are described nowhere. */
export function withoutFaults(properties: readonly XmpProperty[], part: number, prefixOf: Prefixes): XmpProperty[] {
  const schemas = schemasIn(properties);
  const added = new Map<string, Map<string, ValueType>>();
  const structures = new Map(STRUCTURES);

  const kept = properties
    .filter(property => !isContainer(property))
    .flatMap(property => {
      const { namespace, name, value } = property;
      const known = schemasOf(part).get(namespace)?.get(name);
      const described = describedBy(schemas, namespace, part);
      const ownType = described.fields.get(name);
      if (!known && ownType && isOfType(value, ownType, described.structures)) return property;
      const type = known ?? (ownType ? undefined : typeOf([value], name, structures));
      const mended = type && asType(value, type, structures);
      if (!mended) return [];
      if (!known) added.set(namespace, (added.get(namespace) ?? new Map<string, ValueType>()).set(name, type));
      return { ...property, value: mended };
    });

  const isUsed = (schema: XmpValue) =>
    !!fieldOf(schema, 'property') && kept.some(({ namespace }) => namespace === textOf(schema, 'namespaceURI'));
  const ofOwn = [...added].map(([namespace, types]) => {
    const prefix = prefixOf(kept.find(property => property.namespace === namespace) ?? { namespace, prefix: '' });
    return schemaOf({ namespace, prefix }, types, structures, prefixOf, part);
  });
  const items = [...schemas.filter(isUsed), ...ofOwn];
  if (items.length === 0) return kept;
  const { pdfaExtension: namespace } = NAMESPACES;
  // Some readers want to know properties before they meet them.
  return [{ namespace, name: 'schemas', prefix: 'pdfaExtension', value: { kind: 'Bag', items } }, ...kept];
}

function schemaOf(
  { namespace: namespaceURI, prefix }: Pick<XmpProperty, 'namespace' | 'prefix'>,
  types: ReadonlyMap<string, ValueType>,
  structures: ReadonlyMap<ValueType, Structure>,
  prefixOf: Prefixes,
  part: number,
): XmpValue {
  const properties = [...types].map(([name, valueType]) =>
    structure('pdfaProperty', { name, valueType, category: 'external', description: name }),
  );
  // A list has an item type; a structure may have fields of others.
  const own = new Set<ValueType>();
  const add = (valueType: ValueType) => {
    const type = valueType.replace(/^(seq|bag|alt) /i, '');
    if (structuresOf(part).has(type) || own.has(type)) return;
    for (const inner of structures.get(type)?.fields.values() ?? []) add(inner);
    if (structures.has(type)) own.add(type);
  };
  for (const type of types.values()) add(type);
  const valueTypes = [...own].map(type => {
    const { namespace, prefix = '', fields } = structures.get(type) as Structure;
    const described = [...fields].map(([name, valueType]) =>
      structure('pdfaField', { name, valueType, description: name }),
    );
    return structure('pdfaType', {
      type,
      namespaceURI: namespace,
      prefix: prefixOf({ namespace, prefix }),
      description: type,
      field: { kind: 'Seq', items: described },
    });
  });
  return structure('pdfaSchema', {
    schema: prefix,
    namespaceURI,
    prefix,
    property: { kind: 'Seq', items: properties },
    ...(valueTypes.length && { valueType: { kind: 'Seq' as const, items: valueTypes } }),
  });
}

const structure = (
  prefix: 'pdfaSchema' | 'pdfaProperty' | 'pdfaType' | 'pdfaField',
  fields: Readonly<Record<string, string | XmpValue>>,
): XmpValue => ({
  kind: 'structure',
  fields: Object.entries(fields).map(([name, value]) => ({
    namespace: NAMESPACES[prefix],
    name,
    prefix,
    value: typeof value === 'string' ? { kind: 'text', text: value } : value,
  })),
});

/** The type that all these values have; nothing when they have none in common. Structures of their own are added. */
function typeOf(
  values: readonly XmpValue[],
  name: string,
  structures: Map<ValueType, Structure>,
): ValueType | undefined {
  const [first] = values;
  if (!first || values.some(({ kind }) => kind !== first.kind)) return undefined;
  if (first.kind === 'text') return 'Text';
  if (first.kind !== 'structure') {
    if (values.every(value => isOfType(value, 'Lang Alt'))) return 'Lang Alt';
    const type = typeOf(values.flatMap(itemsOf), name, structures);
    // There is no list of lists.
    return type && !type.includes(' ') ? `${first.kind.toLowerCase()} ${type}` : undefined;
  }
  const common = [...structures.keys()].find(type => values.every(value => isOfType(value, type, structures)));
  if (common) return common;

  const all = values.flatMap(value => (value.kind === 'structure' ? value.fields : []));
  const { namespace = '', prefix = '' } = all[0] ?? {};
  const fields = new Map<string, ValueType>();
  for (const field of new Set(all.filter(field => field.namespace === namespace).map(field => field.name))) {
    const type = typeOf(
      all.filter(each => each.namespace === namespace && each.name === field).map(({ value }) => value),
      field,
      structures,
    );
    if (type) fields.set(field, type);
  }
  if (fields.size === 0) return undefined;
  let type = `${name}Type`;
  while (structures.has(type)) type += '2';
  structures.set(type, { namespace, prefix, fields });
  return type;
}
