// XML as forms hold it: a tree that is written again to the letter, but for what was added.
import { Attributes, localName, readMarkup } from '../../../shared/markup';

export interface XmlElement {
  /** Without its prefix. */
  name: string;
  attributes: Attributes;
  /** Its start tag. */
  start: string;
  /** Empty where the start tag ends it. */
  end: string;
  content: (XmlElement | string)[];
}

/** Forms have some thirty levels. */
const DEEPEST = 500;

/** The text as the content of an element without tags. One that lies too deep for a form has no elements. */
export function readXml(xml: string): XmlElement {
  const all: XmlElement = { name: '', attributes: new Attributes(), start: '', end: '', content: [] };
  const open = [all];
  let at = 0;
  for (const piece of readMarkup(xml)) {
    if (piece.kind === 'text') continue;
    const { from, to, attributes, isWhole } = piece;
    const isStart = piece.kind === 'start';
    if (isWhole && !isStart) continue;
    const inner = open.at(-1) as XmlElement;
    if (from > at) inner.content.push(xml.slice(at, from));
    at = to;
    const tag = xml.slice(from, to);
    if (!isStart) {
      if (open.length > 1) {
        inner.end = tag;
        open.pop();
      } else inner.content.push(tag);
      continue;
    }
    const element: XmlElement = { name: localName(piece.name), attributes, start: tag, end: '', content: [] };
    inner.content.push(element);
    if (!isWhole && open.push(element) > DEEPEST) return { ...all, content: [xml] };
  }
  all.content.push(xml.slice(at));
  return all;
}

export const writeXml = ({ start, content, end }: XmlElement): string =>
  `${start}${content.map(part => (typeof part === 'string' ? part : writeXml(part))).join('')}${end}`;

export const elementsIn = ({ content }: XmlElement, name?: string) =>
  content.filter(part => typeof part !== 'string' && (name === undefined || part.name === name)) as XmlElement[];

/** Adds an element, even to one that its start tag ended. */
export function addElement(parent: XmlElement, name: string): XmlElement {
  if (parent.start.endsWith('/>')) {
    const [, tagName] = /^<([^\s/>]+)/.exec(parent.start) ?? [];
    parent.start = `${parent.start.slice(0, -2)}>`;
    parent.end = `</${tagName}>`;
  }
  const added: XmlElement = { name, attributes: new Attributes(), start: `<${name}/>`, end: '', content: [] };
  parent.content.push(added);
  return added;
}
