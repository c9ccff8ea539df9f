import { unescapeXml } from '../../shared/xml';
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
  parseXml(parts.text(part), part).children[0];

/** The elements of a text, without what stands between them. Reads what is no good XML as far as it can. */
function parseXml(text: string, part: string): XmlNode {
  const top = newNode('#document', part);
  const open = [{ tag: '', node: top }];
  let elements = 0;

  for (let at = text.indexOf('<'); at >= 0; at = text.indexOf('<', at)) {
    const next = text[at + 1];
    if (next === '!' || next === '?') {
      const end = text.indexOf(endOf(text, at), at);
      if (end < 0) break;
      at = end + 1;
    } else if (next === '/') {
      const end = text.indexOf('>', at);
      if (end < 0) break;
      const tag = text.slice(at + 2, end).trimEnd();
      const level = open.findLastIndex(element => element.tag === tag);
      if (level > 0) open.length = level;
      at = end;
    } else {
      const { tag, attributes, isEmpty, isWhole, end } = readTag(text, at + 1);
      at = end;
      if (!isWhole) continue;
      const parent = (open.at(-1) as (typeof open)[0]).node;
      const name = local(tag);
      const dot = name.lastIndexOf('.');
      const node = newNode(name.slice(dot + 1), part, attributes);
      if (dot < 0) parent.children = added(parent.children, node);
      else parent.properties = added(parent.properties, node);
      if (!isEmpty) open.push({ tag, node });
      if (++elements > MOST.elements || open.length > MOST.depth) throw tooLarge();
    }
  }
  return top;
}

/** What is no good tag isn't whole, and ends where that shows. */
function readTag(text: string, start: number) {
  const attributes: string[] = [];
  let end = nameEnd(text, start);
  const tag = text.slice(start, end);
  const read = (isWhole: boolean, isEmpty = false) => ({
    tag,
    attributes,
    isEmpty,
    isWhole: isWhole && tag !== '',
    end,
  });
  for (;;) {
    const name = skipSpaces(text, end);
    end = nameEnd(text, name);
    if (end === name) break;
    const equals = skipSpaces(text, end);
    const open = skipSpaces(text, equals + 1);
    const quote = text[open];
    const close = quote === '"' || quote === "'" ? text.indexOf(quote, open + 1) : -1;
    if (text[equals] !== '=' || close < 0) return read(false);
    const value = text.slice(open + 1, close);
    attributes.push(local(text.slice(name, end)), value.includes('&') ? unescapeXml(value) : value);
    end = close + 1;
  }
  const isEmpty = text[end] === '/';
  if (isEmpty) end++;
  return read(text[end] === '>', isEmpty);
}

const SPACE = 0x20;
const [SLASH, EQUALS, CLOSE] = [0x2f, 0x3d, 0x3e];

function skipSpaces(text: string, start: number) {
  let at = start;
  while (text.charCodeAt(at) <= SPACE) at++;
  return at;
}

function nameEnd(text: string, start: number) {
  for (let at = start; ; at++) {
    const character = text.charCodeAt(at);
    // Beyond the end there is no number to compare.
    if (!(character > SPACE) || character === SLASH || character === EQUALS || character === CLOSE) return at;
  }
}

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

const endOf = (text: string, at: number) =>
  text.startsWith('<!--', at) ? '-->' : text.startsWith('<![CDATA[', at) ? ']]>' : text[at + 1] === '?' ? '?>' : '>';

const local = (name: string) => name.slice(name.indexOf(':') + 1);

export function attribute({ attributes }: XmlNode, name: string): string | undefined {
  for (let at = attributes.length - 2; at >= 0; at -= 2) if (attributes[at] === name) return attributes[at + 1];
  return undefined;
}

export const childrenNamed = ({ children }: XmlNode, name: string) => children.filter(child => child.name === name);
