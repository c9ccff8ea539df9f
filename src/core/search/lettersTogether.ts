// Where letters stand apart, as in a title, the rendering engine takes some of the gaps for spaces: « D E L AVA L ».
import { dot, vectorBetween } from '../geometry/geometry';
import type { PDFPage } from '../pdf/pdflib';
import { buildLines } from '../text/lines/buildLines';
import { salvageWholeText } from '../text/readPageText';
import { itemsOf, lineWords } from './mergedItems';
import { frameOf, type PageTextItem } from './prepare';

type Line = readonly PageTextItem[];

/** The lines of a page that have such letters, word by word. */
export const spacedLines = (page: PDFPage): Line[] =>
  buildLines(salvageWholeText(page).runs).flatMap(line =>
    line.runs.some(({ style }) => style.apart) ? [itemsOf(lineWords(line), line.style)] : [],
  );

const lettersOf = (items: Line) => items.reduce((text, { str }) => text + str.normalize('NFKC').replace(/\s/g, ''), '');

/** The engine's text with these lines in the place of its own, wherever both have the same letters. */
export function withLettersTogether<Item extends object>(items: readonly Item[], lines: readonly Line[]): Item[] {
  const placed = items.flatMap(item => {
    const piece = item as Item & PageTextItem;
    const frame = piece.str ? frameOf(piece) : undefined;
    return frame ? { item: piece, frame } : [];
  });
  const written = new Map<Item, Item[]>();
  for (const line of lines) {
    const isOn = isOnLine(line);
    const own = placed.flatMap(({ item, frame }) => (isOn(frame) ? item : []));
    const [first, last] = [own[0], own.at(-1)];
    if (!first || lettersOf(own) !== lettersOf(line)) continue;
    for (const item of own) written.set(item, []);
    const words = line.map((word, at) => ({ ...first, ...word, hasEOL: at === line.length - 1 && !!last?.hasEOL }));
    written.set(first, words);
  }
  return items.flatMap(item => written.get(item) ?? item);
}

/** Of the height of a line: how far the engine's pieces may stand from it. */
const NEAR = 0.3;

function isOnLine([first, ...others]: Line): (frame: NonNullable<ReturnType<typeof frameOf>>) => boolean {
  const frame = first && frameOf(first);
  if (!frame) return () => false;
  const { origin, u, v, height } = frame;
  const last = others.at(-1) ?? first;
  const [x = 0, y = 0] = last.transform.slice(4);
  const length = dot(vectorBetween(origin, [x, y]), u) + last.width;
  return other => {
    const step = vectorBetween(origin, other.origin);
    const along = dot(step, u);
    return Math.abs(dot(step, v)) < NEAR * height && along > -NEAR * height && along < length && dot(other.u, u) > 0.99;
  };
}
