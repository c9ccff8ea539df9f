import { type Attributes, localName, readMarkup } from '../../../../shared/markup';
import { decodeXml } from '../../../document/readText';
import { pageSize } from '../../../geometry/pageSize';
import type { TurnedPage } from '../../../placed/placeOnSheet';
import { OWN_NAMESPACE } from './markup';
import { numbersOf } from './numbersOf';

interface Part {
  /** Local, in small letters. */
  name: string;
  attributes: Attributes;
  text: string;
}

/** An annotation of the file. */
export interface XfdfElement {
  name: string;
  attributes: Attributes;
  /** All elements that lie in it, at any depth. */
  parts: Part[];
  /** XHTML; empty for none. */
  richText: string;
}

interface XfdfFile {
  /** To be read once. What is cut off or damaged is read as far as it goes. */
  elements: Iterable<XfdfElement>;
  /** This editor has written the file. */
  isOwn: boolean;
  /** How its pages lay, by their indexes, where this editor has written them down. */
  sheets: ReadonlyMap<number, TurnedPage>;
  /** The file has its end. */
  isWhole: boolean;
}

const ROOT = /<(?:[^\s<>:/]+:)?xfdf(?=[\s/>])[^>]*>/;
const END = /<\/(?:[^\s<>:/]+:)?xfdf\s*>/;
/** Some programs write a remark behind the end. */
const AFTER_END = 1000;

/** Nothing for a file that is no XFDF. */
export function readXfdf(bytes: Uint8Array): XfdfFile | undefined {
  const xml = decodeXml(bytes);
  const [root] = ROOT.exec(xml) ?? [];
  if (root === undefined) return undefined;
  const isWhole = root.endsWith('/>') || END.test(xml.slice(-AFTER_END));
  const isOwn = root.includes(OWN_NAMESPACE);
  return { elements: elementsIn(xml), isOwn, sheets: new Map(isOwn ? sheetsIn(xml) : []), isWhole };
}

function* sheetsIn(xml: string): Generator<[index: number, sheet: TurnedPage]> {
  for (const piece of readMarkup(xml)) {
    if (piece.kind !== 'start') continue;
    const name = localName(piece.name).toLowerCase();
    if (name === 'annots') return;
    if (name !== 'sheet') continue;
    const [index = -1, x1 = 0, y1 = 0, x2 = 0, y2 = 0, rotate = 0] = ['page', 'view', 'rotate'].flatMap(key =>
      numbersOf(piece.attributes.get(key)),
    );
    if (x2 > x1 && y2 > y1 && rotate % 90 === 0)
      yield [index, { size: pageSize([x1, y1, x2, y2], rotate), rotation: 0 }];
  }
}

const RICH_TEXT = 'contents-richtext';

function* elementsIn(xml: string): Generator<XfdfElement> {
  let isAmongThem = false;
  let element: XfdfElement | undefined;
  let part: Part | undefined;
  let richTextFrom: number | undefined;
  for (const piece of readMarkup(xml)) {
    if (piece.kind === 'text') {
      if (part) part.text += piece.text;
      continue;
    }
    const name = localName(piece.name).toLowerCase();
    const isStart = piece.kind === 'start';
    if (!isAmongThem) isAmongThem = isStart && name === 'annots';
    else if (!element) {
      if (isStart) element = { name, attributes: piece.attributes, parts: [], richText: '' };
      else if (name === 'annots') return;
    } else if (richTextFrom !== undefined) {
      if (isStart || name !== RICH_TEXT) continue;
      element.richText ||= xml.slice(richTextFrom, piece.from);
      richTextFrom = undefined;
    } else {
      part = undefined;
      if (isStart && name === RICH_TEXT) richTextFrom = piece.to;
      else if (isStart) {
        part = { name, attributes: piece.attributes, text: '' };
        element.parts.push(part);
      } else if (name === element.name) {
        yield element;
        element = undefined;
      }
    }
  }
  if (element) yield element;
}
