import {
  applyMatrix,
  boundsOf,
  type Matrix,
  normalizeRect,
  type Rect,
  unionOf,
} from '../../src/core/geometry/geometry';
import { viewportTransform } from '../../src/core/geometry/viewGeometry';
import { asList, asNumber, inheritedAt } from '../../src/core/pdf/objects';
import type { PDFPage } from '../../src/core/pdf/pdflib';
import { boundsOfGlyphs } from '../../src/core/text/boundsOfGlyphs';
import { isVisible } from '../../src/core/text/fragmentStyle';
import { buildLines } from '../../src/core/text/lines/buildLines';
import type { PageText, TextCell } from '../../src/core/text/pageText';
import type { Word } from './popplerWords';

export interface Comparison {
  words: number;
  missing: string[];
  /** For each word found, in points: how far the worst side of its box is off, along its line and across it. */
  offsets: [along: number, across: number][];
}

/** Ligatures spelled out, accents composed, and nothing that is no character. */
const plain = (text: string) =>
  text
    .normalize('NFKC')
    .replaceAll('\u00ad', '-')
    .replace(/[\s\p{Cc}\ufffd]/gu, '');

/** The text of a cell as it is. */
export const asRead = (cell: TextCell) => cell.text;

/** Where a font doesn't tell what a glyph means, we say so; `pdftotext` prints its code as if that were a character. */
export const withCodes = ({ text, glyph }: TextCell) =>
  text === '\ufffd' && glyph ? String.fromCharCode(glyph.code) : text;

/** Looks for each word in our text of the page, whatever the order and the spaces. Each place serves one word alike. */
export function compareWords(
  words: Word[],
  page: PDFPage | undefined,
  text: PageText | undefined,
  textOf = asRead,
): Comparison {
  const cells = text ? cellsOf(text) : [];
  const letters = cells.map(cell => plain(textOf(cell)));
  const all = letters.join('');
  const cellAt = letters.flatMap((own, index) => Array.from({ length: own.length }, () => index));
  const toScreen = page && screenMatrix(page);
  const places = new Map<string, { box: Rect; upright: boolean }[]>();

  function placesOf(word: string, toScreen: Matrix) {
    const found = [];
    for (let at = all.indexOf(word); at >= 0; at = all.indexOf(word, at + 1)) {
      let end = (cellAt[at + word.length - 1] ?? 0) + 1;
      while (cells[end]?.text === '') end++;
      found.push(placeOf(cells.slice(cellAt[at], end), toScreen));
    }
    return found;
  }

  const comparison: Comparison = { words: 0, missing: [], offsets: [] };
  for (const { text, box } of words) {
    const word = plain(text);
    if (!word) continue;
    comparison.words++;
    const left = places.get(word) ?? (toScreen ? placesOf(word, toScreen) : []);
    places.set(word, left);
    const offsets = left.map(place => offsetsOf(place.box, box, place.upright));
    const distances = offsets.map(([along, across]) => along + across);
    const nearest = distances.reduce((best, distance, index) => (distance < (distances[best] ?? 0) ? index : best), 0);
    const offset = offsets[nearest];
    if (offset) comparison.offsets.push(offset);
    else comparison.missing.push(word);
    left.splice(nearest, 1);
  }
  return comparison;
}

/** `pdftotext` prints invisible text too. */
const cellsOf = (text: PageText) =>
  [...buildLines(text.runs), ...buildLines(text.allRuns.filter(run => !isVisible(run.style)))]
    .flatMap(line => line.cells)
    .filter(cell => cell.glyph);

function screenMatrix(page: PDFPage) {
  const [x1 = 0, y1 = 0, x2 = 612, y2 = 792] = asList(inheritedAt(page.node, 'MediaBox'))?.map(asNumber) ?? [];
  return viewportTransform(normalizeRect(x1, y1, x2, y2), 1, asNumber(inheritedAt(page.node, 'Rotate')) ?? 0);
}

function placeOf(cells: TextCell[], toScreen: Matrix) {
  const [x1, y1, x2, y2] = cells
    .map(({ glyph, run }) => boundsOfGlyphs(glyph ? [glyph] : [], run.style))
    .reduce(unionOf);
  const [ux, uy] = cells[0]?.run.style.u ?? [1, 0];
  return {
    box: boundsOf([applyMatrix(toScreen, [x1, y1]), applyMatrix(toScreen, [x2, y2])]),
    upright: Math.abs(ux * toScreen[0] + uy * toScreen[2]) > 0.7,
  };
}

function offsetsOf(ours: Rect, theirs: Rect, upright: boolean): [number, number] {
  const off = (side: 0 | 1 | 2 | 3) => Math.abs(ours[side] - theirs[side]);
  const [x, y] = [Math.max(off(0), off(2)), Math.max(off(1), off(3))];
  return upright ? [x, y] : [y, x];
}
