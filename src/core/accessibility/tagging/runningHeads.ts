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
  /** From the top. */
  lines: readonly Line[];
  /** The size of most letters. */
  usualSize: number;
  /** Where the longest line ends. */
  right: number;
  /** The lines between header and footer, as their heights and words. */
  inner: ReadonlySet<string>;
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
export function linesOfPage(texts: readonly ShownText[], [, bottom, , top]: Rect): PageLines {
  const upright = texts.filter(({ isBlank, style: { u }, pieces }) => !isBlank && pieces && u[0] > 0.999);
  const lines: Line[] = [];
  for (const text of upright.toSorted((a, b) => b.origin[1] - a.origin[1])) {
    const y = text.origin[1] - bottom;
    const line = lines.at(-1);
    if (line && line.y - y < 0.35 * line.size) line.texts.push(text);
    else lines.push({ texts: [text], parts: [], y, size: text.style.fs, isBold: false, isApart: false, right: 0 });
  }
  const room = MARGIN * (top - bottom);
  const inner = new Set<string>();
  for (const line of lines) {
    const { texts, y } = line;
    line.right = texts.reduce((most, { end }) => Math.max(most, end[0]), -Infinity);
    if (y > top - bottom - room) line.margin = 'header';
    else if (y < room) line.margin = 'footer';
    if (line.margin) {
      texts.sort((a, b) => a.origin[0] - b.origin[0]);
      line.parts = partsOf(line);
      line.isBold = texts.every(({ isBold }) => isBold);
    } else inner.add(texts.reduce((key, { pieces = [] }) => key + (pieces[0]?.text ?? ''), `${Math.round(y)} `));
  }
  setApart(lines.toReversed(), 'header');
  setApart(lines, 'footer');
  return {
    lines,
    usualSize: heaviest(upright.map(({ style, chars }) => [style.fs, chars])) ?? 0,
    right: lines.reduce((most, line) => Math.max(most, line.right), -Infinity),
    inner,
  };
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
 * The texts of headers and footers: lines at the edge of a page, apart from its text, that half of the pages near it have
 * too. Only the number of the page may differ. `near` has the pages around it, by how many pages later they come.
 */
export function runningTexts(page: PageLines, near: ReadonlyMap<number, PageLines>): ReadonlySet<ShownText> {
  const others = [...near].filter(([, other]) => !areOneForm(page, other));
  const running = page.lines.filter(line => {
    if (!mayRun(line, page)) return false;
    const same = others.flatMap(([later, { lines }]) => lines.find(other => isSameHead(line, other, later)) ?? []);
    // On a full page, a footer comes close to the text.
    return same.length > 0 && same.length * 2 >= near.size && [line, ...same].some(({ isApart }) => isApart);
  });
  return new Set(running.flatMap(({ texts }) => texts));
}

/** A title is larger or bold, a sentence ends or goes on, and in a table the columns begin on the left. */
function mayRun({ margin, parts, size, isBold, right }: Line, page: PageLines) {
  if (!margin || parts.length > MOST_PARTS) return false;
  if (margin === 'footer') return true;
  const isRow = parts.length > 1 && right < page.right - 2 * size;
  return !isBold && !isRow && size < 1.05 * page.usualSize && !/[.,;:]$/.test(parts.at(-1) ?? '');
}

function isSameHead(line: Line, other: Line, later: number) {
  if (line.margin !== other.margin || Math.abs(line.y - other.y) > LEVEL || line.parts.length !== other.parts.length)
    return false;
  const isSame = (part: string, index: number) =>
    part === other.parts[index] || isNextNumber(part, other.parts[index] ?? '', later);
  // On left and right pages the stretches change places.
  return line.parts.every(isSame) || line.parts.toReversed().every(isSame);
}

/** "Page 2 sur 9", "2/9", "- 2 -" or "Rapport – 2", but not "Annexe 2". */
const BEFORE = /(?:^\W*|[-–—|•·]\s*|\b(?:page|seite|página|pág\.|pag\.|p\.|folio)\s*)$/i;
const AFTER = /^(?:\W*$|\s*(?:\/|sur|of|von|de)\s*\d|\s*[-–—|•·]\s)/i;

/** Whether they differ in nothing but the number of their pages. */
function isNextNumber(text: string, other: string, later: number) {
  const [parts, others] = [text.split(/(\d+)/), other.split(/(\d+)/)];
  const different = parts.flatMap((part, index) => (part === others[index] ? [] : index));
  const [at = 0] = different;
  return (
    parts.length === others.length &&
    different.length === 1 &&
    at % 2 === 1 &&
    Number(others[at]) - Number(parts[at]) === later &&
    BEFORE.test(parts.slice(0, at).join('')) &&
    AFTER.test(parts.slice(at + 1).join(''))
  );
}

/** Payslips or certificates in one file: each is a document with a title and an end of its own. */
function areOneForm({ inner }: PageLines, other: PageLines) {
  let same = 0;
  for (const line of inner) if (other.inner.has(line)) same++;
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
