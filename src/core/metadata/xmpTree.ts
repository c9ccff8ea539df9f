// The properties of XMP metadata (ISO 16684-1), read from their RDF and written again.

import { SaxesParser } from 'saxes';
import { groupBy } from '../../shared/groupBy';
import { escapeXml } from '../../shared/xml';
import { NAMESPACES } from './xmpEdits';

export interface XmpProperty {
  namespace: string;
  name: string;
  /** As the file has it: it matters for what declares a standard. */
  prefix: string;
  value: XmpValue;
}

export type XmpValue = { language?: string; qualifiers?: readonly XmpProperty[] } & (
  | { kind: 'text'; text: string }
  | { kind: ListKind; items: readonly XmpValue[] }
  | { kind: 'structure'; fields: readonly XmpProperty[] }
);
export type ListKind = 'Seq' | 'Bag' | 'Alt';

export interface XmpTree {
  properties: readonly XmpProperty[];
  /** Whether every reader can read it. Of damaged metadata, the properties are those that can still be found. */
  isSound: boolean;
}

interface Node extends Omit<XmpProperty, 'value'> {
  attributes: readonly (Omit<XmpProperty, 'value'> & { text: string })[];
  children: Node[];
  text: string;
}

const { rdf: RDF } = NAMESPACES;
const XML = 'http://www.w3.org/XML/1998/namespace';
const XMLNS = 'http://www.w3.org/2000/xmlns/';
const DEEPEST = 100;

/** Reads as strictly as the strictest program that may open the file: `readMarkup` would forgive too much. */
export function readTree(xml: string): XmpTree {
  const top: Node = { namespace: '', name: '', prefix: '', attributes: [], children: [], text: '' };
  const open = [top];
  let isSound = true;
  const parser = new SaxesParser({ xmlns: true });
  parser.on('error', () => {
    isSound = false;
  });
  parser.on('opentag', ({ uri, local, prefix, attributes }) => {
    const node: Node = {
      namespace: uri,
      name: local,
      prefix,
      attributes: Object.values(attributes)
        .filter(({ uri }) => uri !== XMLNS)
        .map(({ uri, local, prefix, value }) => ({ namespace: uri, name: local, prefix, text: value })),
      children: [],
      text: '',
    };
    if (open.length > DEEPEST) isSound = false;
    else open.at(-1)?.children.push(node);
    open.push(node);
  });
  parser.on('closetag', () => void open.pop());
  const take = (text: string) => {
    const node = open.at(-1);
    if (node) node.text += text;
  };
  parser.on('text', take);
  parser.on('cdata', take);
  try {
    parser.write(xml).close();
  } catch {
    // What was read until then counts.
    isSound = false;
  }

  const root = find(top, 'RDF');
  const read = root?.children.filter(node => isRdf(node, 'Description')).flatMap(node => fieldsOf(node)) ?? [];
  const names = new Set<string>();
  const properties = read.filter(({ namespace, name }) => {
    const isNew = !names.has(namespace + name);
    names.add(namespace + name);
    return isNew;
  });
  return { properties, isSound: isSound && !!root && properties.length === read.length };
}

const isRdf = ({ namespace, name }: Omit<XmpProperty, 'value'>, wanted: string) => namespace === RDF && name === wanted;

function find(node: Node, name: string): Node | undefined {
  for (const child of node.children) {
    const found = isRdf(child, name) ? child : find(child, name);
    if (found) return found;
  }
  return undefined;
}

/** The properties of a description, or the fields of a structure: elements or attributes. */
const fieldsOf = ({ attributes, children }: Node): XmpProperty[] => [
  ...attributes
    .filter(({ namespace }) => namespace && namespace !== RDF && namespace !== XML)
    .map(({ text, ...named }) => ({ ...named, value: { kind: 'text' as const, text } })),
  ...children
    .filter(({ namespace }) => namespace && namespace !== RDF)
    .map(node => ({ namespace: node.namespace, name: node.name, prefix: node.prefix, value: valueIn(node) })),
];

function valueIn(node: Node): XmpValue {
  const attribute = (namespace: string, name: string) =>
    node.attributes.find(each => each.namespace === namespace && each.name === name)?.text;
  const language = attribute(XML, 'lang');
  const spoken = language === undefined ? {} : { language };
  const list = node.children.find(child => (['Seq', 'Bag', 'Alt'] as const).some(kind => isRdf(child, kind)));
  if (list) {
    const items = list.children.filter(child => isRdf(child, 'li')).map(valueIn);
    return { ...spoken, kind: list.name as ListKind, items };
  }
  const inner = node.children.find(child => isRdf(child, 'Description')) ?? node;
  const fields = [...(inner === node ? [] : fieldsOf({ ...node, children: [] })), ...fieldsOf(inner)];
  // A value that more is said about.
  const main = inner.children.find(child => isRdf(child, 'value'));
  if (main) return { ...spoken, ...valueIn(main), ...(fields.length && { qualifiers: fields }) };
  if (fields.length || inner !== node || attribute(RDF, 'parseType') === 'Resource') {
    return { ...spoken, kind: 'structure', fields };
  }
  return { ...spoken, kind: 'text', text: attribute(RDF, 'resource') ?? node.text };
}

/** Gives each namespace one prefix. */
export type Prefixes = (property: Pick<XmpProperty, 'namespace' | 'prefix'>) => string;

export function createPrefixes(): Prefixes {
  const prefixes = new Map<string, string>(Object.entries(NAMESPACES).map(([prefix, uri]) => [uri, prefix]));
  return ({ namespace, prefix }) => {
    const known = prefixes.get(namespace);
    if (known) return known;
    const taken = new Set(prefixes.values());
    const wanted = prefix || 'ns';
    let own = wanted;
    for (let number = 1; taken.has(own); number++) own = `${wanted}${number}`;
    prefixes.set(namespace, own);
    return own;
  };
}

/** A description for the properties of each namespace. */
export function writeTree(properties: readonly XmpProperty[], prefixOf: Prefixes): string[] {
  return [...groupBy(properties, ({ namespace }) => namespace).values()].flatMap(own =>
    writeDescription(own, prefixOf),
  );
}

function writeDescription(properties: readonly XmpProperty[], prefixOf: Prefixes): string[] {
  const used = new Map<string, string>();
  const qualified = (property: XmpProperty) => {
    const prefix = prefixOf(property);
    used.set(prefix, property.namespace);
    return `${prefix}:${property.name}`;
  };

  const written = (tag: string, value: XmpValue): string => {
    if (value.qualifiers) {
      const { qualifiers, ...main } = value;
      const said = qualifiers.map(each => written(qualified(each), each.value));
      return `<${tag} rdf:parseType="Resource">${written('rdf:value', main)}${said.join('')}</${tag}>`;
    }
    const language = value.language === undefined ? '' : ` xml:lang="${escapeXml(value.language)}"`;
    if (value.kind === 'text') return `<${tag}${language}>${escapeXml(value.text)}</${tag}>`;
    if (value.kind === 'structure') {
      const fields = value.fields.map(field => written(qualified(field), field.value));
      return `<${tag} rdf:parseType="Resource">${fields.join('')}</${tag}>`;
    }
    const items = value.items.map(item => written('rdf:li', item));
    return `<${tag}><rdf:${value.kind}>${items.join('')}</rdf:${value.kind}></${tag}>`;
  };

  const lines = properties.map(property => written(qualified(property), property.value));
  const declarations = [...used].map(([prefix, uri]) => ` xmlns:${prefix}="${escapeXml(uri)}"`);
  return [`<rdf:Description rdf:about=""${declarations.join('')}>`, ...lines, '</rdf:Description>'];
}
