import { localName, readMarkup } from '../../shared/markup';
import { type Package, tooLarge } from './package';

/** An element. All names are without their prefix. */
export interface XmlNode {
  name: string;
  /** Names and values by turns: a page has hundreds of thousands, for which maps would be too large. */
  attributes: readonly string[];
  children: readonly XmlNode[];
  /** What stands in elements of its own in place of an attribute, such as "Clip" for "Canvas.Clip". */
  properties: readonly XmlNode[];
  /** Where it stands, for the references in it. */
  part: string;
}

/** A page of a large map has some hundred thousand elements, and none goes deeper than some ten. */
const MOST = { elements: 2_000_000, depth: 500 };

/** The element that a part consists of. */
export const rootOf = (parts: Package, part: string): XmlNode | undefined =>
  readElements(parts.text(part), part).children[0];

/** The elements of a part, without the texts between them. */
function readElements(text: string, part: string): XmlNode {
  const top = newNode('#document', part);
  const open = [{ tag: '', node: top }];
  let elements = 0;
  for (const piece of readMarkup(text)) {
    if (piece.kind === 'text') continue;
    if (piece.kind === 'end') {
      const level = open.findLastIndex(({ tag }) => tag === piece.name);
      if (level > 0) open.length = level;
      continue;
    }
    const parent = (open.at(-1) as (typeof open)[0]).node;
    const name = localName(piece.name);
    const dot = name.lastIndexOf('.');
    const node = newNode(name.slice(dot + 1), part, localNames(piece.attributes.pairs));
    if (dot < 0) parent.children = added(parent.children, node);
    else parent.properties = added(parent.properties, node);
    open.push({ tag: piece.name, node });
    if (++elements > MOST.elements || open.length > MOST.depth) throw tooLarge();
  }
  return top;
}

const localNames = (pairs: readonly string[]) =>
  pairs.some((text, at) => at % 2 === 0 && text.includes(':'))
    ? pairs.map((text, at) => (at % 2 ? text : localName(text)))
    : pairs;

/** Most elements have nothing in them: they share it. */
const NOTHING: readonly never[] = [];

const newNode = (name: string, part: string, attributes: readonly string[] = NOTHING): XmlNode => ({
  name,
  attributes,
  children: NOTHING,
  properties: NOTHING,
  part,
});

function added(nodes: readonly XmlNode[], node: XmlNode) {
  if (nodes === NOTHING) return [node];
  (nodes as XmlNode[]).push(node);
  return nodes;
}

export function attribute({ attributes }: XmlNode, name: string): string | undefined {
  for (let at = attributes.length - 2; at >= 0; at -= 2) if (attributes[at] === name) return attributes[at + 1];
  return undefined;
}

export const childrenNamed = ({ children }: XmlNode, name: string) => children.filter(child => child.name === name);
