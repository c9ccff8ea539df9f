// Headers and footers that a word processor has made: in its PDF they are text like any other.
import { heaviest } from '../../../shared/heaviest';
import type { Rect } from '../../geometry/geometry';
import type { ReadingZone } from '../zones/readingZone';
import { zoneAt } from '../zones/readingZones';
import { textPoint } from './markSheet';
import type { ShownText } from './shownText';

/** Texts on one baseline. */
interface Line {
  texts: ShownText[];
  /** The place of its page in the document. */
  page: number;
  /** Of one in a margin: its stretches, parted by wide gaps. */
  parts: string[];
  /** The baseline, in points above the lower edge of the page. */
  y: number;
  size: number;
  isBold: boolean;
  /** It may be a header or a footer, by its place alone. */
  margin?: 'header' | 'footer';
  /** Nothing of the text touches it, nor what touches it. */
  isApart: boolean;
  /** Where it ends. */
  right: number;
}

export interface PageLines {
  /** The place of the page in the document. */
  page: number;
  /** From the top. */
  lines: readonly Line[];
  /** The size of most letters between header and footer; 0 without any. */
  usualSize: number;
  /** Where the longest line ends. */
  right: number;
  /** Heights of the lines between header and footer, by how each begins: in a form, with the name of a field. */
  inner: ReadonlyMap<string, number>;
}

/** Of the page. */
const MARGIN = 0.1;
/** In font sizes: between two stretches, and between a header or footer and the text. */
const [WIDE, APART] = [1.6, 1.8];
/** In points: a header stands at the same height on each page. */
const LEVEL = 1;
/** With more stretches it is a row of a table. */
const MOST_PARTS = 3;
/** The share of its lines that a page has in common with a copy of the same form. */
const FORM = 0.25;

/** Of upright text. `view` is what is seen of the page. */
export function linesOfPage(page: number, texts: readonly ShownText[], [, bottom, , top]: Rect): PageLines {
  const upright = texts.filter(({ isBlank, style: { u }, pieces }) => !isBlank && pieces && u[0] > 0.999);
  const lines: Line[] = [];
  for (const text of upright.toSorted((a, b) => b.origin[1] - a.origin[1])) {
    const y = text.origin[1] - bottom;
    const line = lines.at(-1);
    if (line && line.y - y < 0.35 * line.size) line.texts.push(text);
    else
      lines.push({ texts: [text], page, parts: [], y, size: text.style.fs, isBold: false, isApart: false, right: 0 });
  }
  const room = MARGIN * (top - bottom);
  const inner = new Map<string, number>();
  for (const line of lines) {
    const { texts, y } = line;
    line.right = texts.reduce((most, { end }) => Math.max(most, end[0]), -Infinity);
    if (y > top - bottom - room) line.margin = 'header';
    else if (y < room) line.margin = 'footer';
    if (line.margin) {
      texts.sort((a, b) => a.origin[0] - b.origin[0]);
      line.parts = partsOf(line);
      line.isBold = texts.every(({ isBold }) => isBold);
    } else inner.set(beginning(texts), Math.round(y));
  }
  const sizes = lines.flatMap(({ margin, texts }) =>
    margin ? [] : texts.map(({ style, chars }): [number, number] => [style.fs, chars]),
  );
  setApart(lines.toReversed(), 'header');
  setApart(lines, 'footer');
  return {
    page,
    lines,
    usualSize: heaviest(sizes) ?? 0,
    right: lines.reduce((most, line) => Math.max(most, line.right), -Infinity),
    inner,
  };
}

function beginning(texts: readonly ShownText[]) {
  const first = texts.reduce((first, text) => (text.origin[0] < first.origin[0] ? text : first));
  return first.pieces?.[0]?.text.match(/^[^:]*:|^(?:\S+\s+){3}|.*/)?.[0] ?? '';
}

/** `lines` lead out of the page. */
function setApart(lines: readonly Line[], margin: Line['margin']) {
  for (const [rank, line] of lines.entries()) {
    if (line.margin !== margin) continue;
    const inner = lines[rank - 1];
    const isFar = !inner || Math.abs(inner.y - line.y) > APART * Math.max(line.size, inner.size);
    line.isApart = isFar || (inner.margin === margin && inner.isApart);
  }
}

function partsOf({ texts, size }: Line): string[] {
  const parts: string[] = [];
  let end = -Infinity;
  for (const { pieces = [], origin } of texts) {
    for (const { text, from, to } of pieces) {
      const gap = origin[0] + from - end;
      if (gap > WIDE * size) parts.push(text);
      else parts.push(`${parts.pop() ?? ''}${gap > 0.15 * size ? ' ' : ''}${text}`);
      end = origin[0] + to;
    }
  }
  return parts.map(part => part.replace(/\s+/g, ' ').trim()).filter(Boolean);
}

/**
 * The texts of headers and footers that were read on a page before: lines at the edge of a page, apart from its text,
 * that half of the pages near it have too. So nothing is lost but the numbers of pages, whatever has been taken for a
 * header.
 */
export function runningTexts(page: PageLines, near: readonly PageLines[]): ReadonlySet<ShownText> {
  const others = near.filter(other => !areOneForm(page, other));
  const usualSize = page.usualSize || Math.min(...others.map(other => other.usualSize));
  const running = page.lines.filter(line => {
    if (!mayRun(line, page, usualSize)) return false;
    const same = others.flatMap(({ lines }) => lines.find(other => isSameHead(line, other)) ?? []);
    const isKnown = same.some(other => other.page < line.page || differInPageNumber(line, other));
    const beside = near.filter(other => Math.abs(other.page - line.page) === 1);
    const isBeside = beside.some(other => same.some(({ page }) => page === other.page) || hasLineAt(line, other));
    // On a full page, a footer comes close to the text.
    return isKnown && isBeside && same.length * 2 >= near.length && [line, ...same].some(({ isApart }) => isApart);
  });
  return new Set(running.flatMap(({ texts }) => texts));
}

/** A title is larger or bold, a sentence ends or goes on, and in a table the columns begin on the left. */
function mayRun({ margin, parts, size, isBold, right }: Line, page: PageLines, usualSize: number) {
  if (!margin || parts.length > MOST_PARTS || parts.some(part => AMOUNT.test(part))) return false;
  // A note may say the same as the one before.
  if (margin === 'footer') return !/^\d.*\.$/.test(parts.join(' '));
  const isRow = parts.length > 1 && right < page.right - 2 * size;
  return !isBold && !isRow && size < 1.05 * usualSize && !/[.,;:]$/.test(parts.at(-1) ?? '');
}

/** A sum that is carried forward may be the same on the next page. */
const AMOUNT = /\d[.,]\d\d(?![\d.,])|\d\s*[€$£%]/;

/** Left and right pages have different headers. Minutes of two pages each have a title on every other page. */
const hasLineAt = ({ margin, y }: Line, { lines }: PageLines) =>
  lines.some(other => other.isApart && other.margin === margin && Math.abs(other.y - y) <= LEVEL);

function isSameHead(line: Line, other: Line) {
  if (line.margin !== other.margin || Math.abs(line.y - other.y) > LEVEL || line.parts.length !== other.parts.length)
    return false;
  const isSame = (part: string, index: number) => {
    const beside = other.parts[index] ?? '';
    return part === beside || isNextNumber(part, beside, line, other);
  };
  // On left and right pages the stretches change places.
  return line.parts.every(isSame) || line.parts.toReversed().every(isSame);
}

/** "Page 2 sur 9", "2/9" or "- 2 -". */
const PAGE_NUMBER =
  /^[^\p{L}\d]*(?:(?:page|seite|página|pág|pag|p|folio)[\s.]*)?\d+(?:\s*(?:\/|sur|of|von|de)\s*\d+)?[^\p{L}\d]*$/iu;
const PAGE_WORD = /\b(?:page|seite|página|pág\.|pag\.|p\.|folio)\s*$/i;

/** Whether nothing else is in the line. */
const differInPageNumber = ({ parts }: Line, other: Line) =>
  parts.every(part => PAGE_NUMBER.test(part) && !other.parts.includes(part));

/** Whether they differ in nothing but the number of their pages. */
function isNextNumber(text: string, otherText: string, { margin, page }: Line, other: Line) {
  const [parts, others] = [text.split(/(\d+)/), otherText.split(/(\d+)/)];
  const different = parts.flatMap((part, index) => (part === others[index] ? [] : index));
  const [at = 0] = different;
  const number = Number(parts[at]);
  const isNext = Number(others[at]) - number === other.page - page;
  if (parts.length !== others.length || different.length !== 1 || at % 2 === 0 || !isNext) return false;
  const [before, after] = [parts.slice(0, at).join(''), parts.slice(at + 1).join('')];
  if (PAGE_WORD.test(before)) return true;
  // At the head of a page, "102" may be a room, and "Bureau – 2" no report.
  if (margin === 'header') return number <= page && PAGE_NUMBER.test(text);
  const isYear = number > 1900 && number < 2100;
  return !isYear && (PAGE_NUMBER.test(text) || /[-–—|•·]\s*$/.test(before) || /^\s*[-–—|•·]\s/.test(after));
}

/** Payslips or certificates in one file: each is a document with a title and an end of its own. */
function areOneForm({ inner }: PageLines, other: PageLines) {
  let same = 0;
  for (const [text, y] of inner) if (other.inner.get(text) === y) same++;
  return same > 1 && same > FORM * inner.size;
}

/** Without what belongs to a table or a list of the page: the headings that a long table repeats. */
export function outsideZones(
  running: ReadonlySet<ShownText>,
  texts: readonly ShownText[],
  zones: readonly ReadingZone[],
): ReadonlySet<ShownText> {
  if (!running.size || !zones.length) return running;
  const zoneOf = ({ origin: [x, y], style }: ShownText) => zoneAt(zones, ...textPoint(x, y, style.fs));
  const held = new Set(texts.filter(text => !text.isBlank && !running.has(text)).map(zoneOf));
  return new Set(Array.from(running).filter(text => zoneOf(text) < 0 || !held.has(zoneOf(text))));
}
