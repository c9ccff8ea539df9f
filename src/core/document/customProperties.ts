// The properties that users name themselves, while they are being edited. A plain record of them would put names made
// of digits first, and two of one name would become one.
import { isOwnKey } from '../metadata/infoKeys';
import { customFieldName } from './customFieldName';

export interface CustomProperty {
  id: number;
  name: string;
  value: string;
}

type Properties = readonly CustomProperty[];

export const listCustom = (custom: Readonly<Record<string, string>> = {}): Properties =>
  Object.entries(custom).map(([name, value], id) => ({ id, name, value }));

/** What a name keeps of a typed text, behind which a word may follow. */
export const typedName = (text: string) => customFieldName(text) + (/\S\s$/.test(text) ? ' ' : '');

/** With one more, named by the first free number from its place on. */
export function withNewProperty(properties: Properties, word: string): Properties {
  const names = new Set(properties.map(({ name }) => name));
  let number = properties.length + 1;
  while (names.has(`${word}${number}`)) number++;
  const id = Math.max(-1, ...properties.map(({ id }) => id)) + 1;
  return [...properties, { id, name: `${word}${number}`, value: '' }];
}

/** The first property whose name can't be used: the document has it already, an earlier one has it, or a value has none. */
export const wronglyNamed = (properties: Properties) =>
  withoutEnds(properties).find(
    ({ name, value }, index, all) =>
      isOwnKey(name) || (name ? all.findIndex(other => other.name === name) < index : value !== ''),
  );

/** Absent for none. */
export function customRecord(properties: Properties): Record<string, string> | undefined {
  const named = withoutEnds(properties).filter(({ name }) => name);
  return named.length ? Object.fromEntries(named.map(({ name, value }) => [name, value])) : undefined;
}

const withoutEnds = (properties: Properties) =>
  properties.map(property => ({ ...property, name: property.name.trim() }));
