import { type Package, resolvePart } from './package';
import { attribute, childrenNamed, rootOf, type XmlNode } from './xpsElement';

/** What elements can name instead of holding it: the nearest counts. */
export interface ResourceScope {
  entries: ReadonlyMap<string, XmlNode>;
  outer?: ResourceScope;
}

const REFERENCE = /^\s*\{StaticResource\s+([^\s}]+)\s*\}\s*$/;

/** A property is a text, or an element: one that the element holds, or one that it names. */
export function propertyOf(node: XmlNode, name: string, scope?: ResourceScope): string | XmlNode | undefined {
  const text = attribute(node, name);
  if (text === undefined) return node.properties.find(property => property.name === name)?.children[0];
  const [, key] = (text.includes('{') && REFERENCE.exec(text)) || [];
  for (let place = key ? scope : undefined; place; place = place.outer) {
    const found = place.entries.get(key as string);
    if (found) return found;
  }
  return text;
}

/** Reads the resources of the elements of a page. Those that stand in a part of their own are read once. */
export function createScopes(parts: Package) {
  const dictionaries = new Map<string, readonly XmlNode[]>();

  function entriesOf(dictionary: XmlNode) {
    const source = attribute(dictionary, 'Source');
    if (!source) return dictionary.children;
    const part = resolvePart(source, dictionary.part);
    const known = dictionaries.get(part) ?? rootOf(parts, part)?.children ?? [];
    dictionaries.set(part, known);
    return known;
  }

  return (node: XmlNode, outer?: ResourceScope): ResourceScope | undefined => {
    const resources = node.properties.filter(({ name }) => name === 'Resources');
    if (!resources.length) return outer;
    const entries = resources
      .flatMap(property => childrenNamed(property, 'ResourceDictionary'))
      .flatMap(entriesOf)
      .flatMap(entry => {
        const key = attribute(entry, 'Key');
        return key ? [[key, entry] as const] : [];
      });
    return { entries: new Map(entries), outer };
  };
}
