import { isOnScreen, placedLook } from '../../content/annotationDrawings';
import { drawsSomething } from '../../content/drawsSomething';
import {
  applyMatrix,
  boundsOf,
  dot,
  IDENTITY,
  isInRect,
  type Matrix,
  multiplyMatrices,
  type Rect,
  vectorBetween,
} from '../../geometry/geometry';
import { annotations } from '../../pdf/annotations';
import {
  asDict,
  asList,
  asStream,
  asText,
  dictAt,
  inheritedAt,
  nameAt,
  numberAt,
  numbersAt,
  objectAt,
} from '../../pdf/objects';
import { pageRotation, rectOf, visibleBox } from '../../pdf/pageBoxes';
import type { PDFDict, PDFPage } from '../../pdf/pdflib';
import { isVisible } from '../../text/fragmentStyle';
import { isSoftHyphen } from '../../text/hyphens/softHyphen';
import { buildLines, type FragmentLine } from '../../text/lines/buildLines';
import { isBlank, lineText } from '../../text/lines/cells';
import { isFromRight } from '../../text/lines/fromRight';
import { inReadingOrder } from '../../text/lines/readingOrder';
import type { FragmentStyle, PageText, PlacedGlyph, TextCell } from '../../text/pageText';
import { salvageFormText, salvageWholeText } from '../../text/readPageText';
import { linesInPlace, withNoteMarks } from './linesInPlace';
import { collectWords, type PageWords } from './pageWords';
import type { Vocabulary } from './vocabulary';

/** Shares of the font size above and below the baseline that a marked word takes. */
const [ABOVE, BELOW] = [0.85, 0.22];
/** In points. */
const LARGE = 30;
const NOT_SEEN = new Set(['Link', 'Popup']);

/** All that is read on a page: its own text, also where it was recognised on a picture, then that of what lies over it. */
export function readPageWords(page: PDFPage, vocabulary: Vocabulary): PageWords {
  const box = visibleBox(page);
  const text = salvageWholeText(page);
  // A page that has only been turned still has its headers where its text begins.
  const words = collectWords(vocabulary, heightIn(box, uprightTurn(text.runs) ?? pageRotation(page)));
  const labels = new Map<FragmentStyle, string>();
  let [written, gaps] = [0, 0];

  function addLine({ cells, style }: FragmentLine, matrix = IDENTITY) {
    words.newLine(style.fs >= LARGE || Math.min(Math.abs(style.u[0]), Math.abs(style.u[1])) > 0.05);
    for (const { text, glyph } of cells)
      if (text !== '' && isBlank(text)) {
        if (glyph) written++;
        else gaps++;
      }
    const line = wordsOf(cells).map(word => ({ word: turned(word), text: lineText(word) }));
    for (const { word } of inReadingOrder(line)) {
      const own = boundsOfCells(word);
      const rect =
        own && (matrix === IDENTITY ? own : boundsOf(corners(own).map(corner => applyMatrix(matrix, corner))));
      if (!rect || !isInRect([(rect[0] + rect[2]) / 2, (rect[1] + rect[3]) / 2], box)) continue;
      const { style } = (word[0] as TextCell).run;
      const label = labels.get(style) ?? labelOf(style);
      labels.set(style, label);
      words.add(
        word.reduce((text, cell) => text + letterOf(cell), ''),
        rect,
        label,
      );
    }
  }
  for (const line of linesOf(text)) addLine(line);
  words.endPage();

  const resources = asDict(inheritedAt(page.node, 'Resources'));
  for (const { dict, rect } of inPlace(annotations(page))) {
    if (NOT_SEEN.has(nameAt(dict, 'Subtype') ?? '') || !isOnScreen(dict)) continue;
    words.newOverlay(rect);
    const look = placedLook(page, dict);
    const form = look && asStream(page.doc.context.lookup(look.form));
    if (form) {
      const own = (numbersAt(form.dict, 'Matrix') ?? []) as unknown as Matrix;
      const matrix = multiplyMatrices(own.length === 6 ? own : IDENTITY, look.matrix);
      for (const line of linesOf(salvageFormText(form, resources))) addLine(line, matrix);
    } else addAnswer(dict);
  }

  /** Readers draw it themselves where the file has no picture of it. */
  function addAnswer(field: PDFDict) {
    const rect = rectOf(objectAt(field, 'Rect'));
    if (!rect || !['Tx', 'Ch'].includes(nameOf(inheritedAt(field, 'FT')))) return;
    const value = inheritedAt(field, 'V');
    words.newLine();
    for (const text of (asList(value) ?? [value]).map(asText))
      for (const word of text?.split(/\s+/).filter(Boolean) ?? []) words.add(word, rect);
  }
  const picture = largestPicture(resources);
  const read = {
    ...words.finish(),
    hasSpaces: written > gaps,
    ...(picture && { picture: vocabulary.idOf(picture) }),
  };
  return read.texts.length ? read : { ...read, isPicture: drawsSomething(page) };
}

function largestPicture(resources: PDFDict | undefined) {
  let [largest, most] = ['', 0];
  for (const [key] of dictAt(resources, 'XObject')?.entries() ?? []) {
    const picture = asStream(dictAt(resources, 'XObject')?.lookup(key))?.dict;
    if (nameAt(picture, 'Subtype') !== 'Image') continue;
    const [width, height] = [numberAt(picture, 'Width') ?? 0, numberAt(picture, 'Height') ?? 0];
    if (width * height > most) [largest, most] = [`${width} × ${height}`, width * height];
  }
  return largest;
}

/** The turn of the page at which most of its text reads upright. */
function uprightTurn(runs: PageText['runs']) {
  const letters = new Map<number, number>();
  for (const { style, glyphs } of runs) {
    const turn = ((Math.round((Math.atan2(style.u[1], style.u[0]) * 2) / Math.PI) + 4) % 4) * 90;
    letters.set(turn, (letters.get(turn) ?? 0) + glyphs.length);
  }
  return [...letters].sort((a, b) => b[1] - a[1])[0]?.[0];
}

const nameOf = (object: unknown) => String(object).replace('/', '');

const linesOf = ({ runs, allRuns }: PageText) => [
  ...withNoteMarks(linesInPlace(buildLines(runs))),
  ...buildLines(allRuns.filter(run => !isVisible(run.style))),
];

/** From the top down: a save may bring them in another order. */
function inPlace(list: ReturnType<typeof annotations>) {
  const placed = list.map(({ dict }) => ({ dict, rect: rectOf(objectAt(dict, 'Rect')) ?? ([0, 0, 0, 0] as const) }));
  return placed.sort((a, b) => b.rect[3] - a.rect[3] || a.rect[0] - b.rect[0]);
}

/** How far down something stands on a page that is turned so. */
export const heightIn =
  ([left, bottom, right, top]: Rect, rotation: number) =>
  ([x1, y1, x2, y2]: Rect) => {
    const [x, y] = [(x1 + x2) / 2, (y1 + y2) / 2];
    if (rotation === 90) return (x - left) / (right - left);
    if (rotation === 180) return (y - bottom) / (top - bottom);
    if (rotation === 270) return (right - x) / (right - left);
    return (top - y) / (top - bottom);
  };

function wordsOf(cells: readonly TextCell[]): TextCell[][] {
  const words: TextCell[][] = [];
  let word: TextCell[] = [];
  for (const cell of cells) {
    if (cell.text !== '' && isBlank(cell.text)) {
      if (word.length) words.push(word);
      word = [];
    } else if (isNoteMark(cell, word.at(-1))) {
      words.push(word);
      word = [cell];
    } else if (cell.text !== '' || word.length) word.push(cell);
  }
  if (word.length) words.push(word);
  return words;
}

/** A raised number behind a word leads to a note, and changes with those before it. */
function isNoteMark({ text, glyph, run }: TextCell, before: TextCell | undefined) {
  if (!glyph || !before?.glyph || !/^\d/.test(text) || run.style.fs > 0.8 * before.run.style.fs) return false;
  const { n, fs } = before.run.style;
  return dot(vectorBetween(before.glyph.place, glyph.place), n) > 0.15 * fs;
}

/** What the file calls a place where the word may be broken is read as a hyphen, whether one is seen there or not. */
const letterOf = (cell: TextCell) => (isSoftHyphen(cell) ? '\u00ad' : cell.text);

/** Pages show such words as they are seen, from the left. */
const turned = (word: TextCell[]) => (word.some(({ text }) => isFromRight(text)) ? word.reverse() : word);

const corners = ([x1, y1, x2, y2]: Rect) =>
  [
    [x1, y1],
    [x2, y1],
    [x1, y2],
    [x2, y2],
  ] as const;

function boundsOfCells(cells: readonly TextCell[]): Rect | null {
  let [x1, y1, x2, y2] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { glyph, run } of cells) {
    if (!glyph) continue;
    const { u, n, fs } = run.style;
    const { place, width } = glyph as PlacedGlyph;
    for (let side = 0; side < 4; side++) {
      const along = side & 1 ? width : 0;
      const across = side & 2 ? ABOVE * fs : -BELOW * fs;
      const x = place[0] + u[0] * along + n[0] * across;
      const y = place[1] + u[1] * along + n[1] * across;
      if (x < x1) x1 = x;
      if (x > x2) x2 = x;
      if (y < y1) y1 = y;
      if (y > y2) y2 = y;
    }
  }
  return Number.isFinite(x1 + x2 + y1 + y2) ? [x1, y1, x2, y2] : null;
}

/** Such as "Arial-Bold 12 pt". */
const labelOf = ({ font, fs }: FragmentStyle) =>
  `${(font.baseFont || font.family).replaceAll(',', '-')} ${Math.round(fs * 2) / 2} pt`;
