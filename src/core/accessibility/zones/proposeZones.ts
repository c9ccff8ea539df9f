import type { AddedObject } from '../../addedObjects/addedObject';
import { isOwnStream } from '../../content/pageContent';
import {
  areaOf,
  inflate,
  intersect,
  invertMatrix,
  type Matrix,
  type Rect,
  transformRect,
  unionOf,
} from '../../document/geometry';
import { readingMatrix } from '../../document/viewGeometry';
import { ocrLines } from '../../ocr/words/ocrLines';
import type { OcrWord } from '../../ocr/words/ocrWord';
import { readPageObjects } from '../../pageObjects/scan';
import { visibleBox } from '../../pages/pageBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import { buildLines, lineWidth } from '../../text/buildLines';
import { isVisible } from '../../text/fragmentStyle';
import { salvagePageText } from '../../text/readPageText';
import { detectLayout, type LayoutRun } from './detectLayout';
import { detectZones } from './detectZones';
import { pageLayoutRuns } from './pageLayoutRuns';
import type { ReadingZone } from './readingZone';
import { newZoneId } from './readingZones';

/** What is shown on the page, and is not in its own content yet. */
export interface ShownToo {
  objects: readonly AddedObject[];
  words: readonly OcrWord[];
}

export interface ProposedZones {
  zones: readonly ReadingZone[];
  /** How many of them are tables or lists found by the layout. */
  found: number;
}

interface PlacedLine {
  /** From the line's own space to page space: it runs to the right from (0, 0). */
  matrix: Matrix;
  width: number;
  size: number;
}

/** How far a line reaches from its baseline, in shares of its size. */
const [BELOW, ABOVE] = [0.22, 0.85];
/** Of the page: a picture that covers more is a scan, or lies behind everything. */
const WHOLE_PAGE = 0.85;
/** In points: many programs cut a picture into strips. */
const STRIP_GAP = 1;

/** Zones for what a page shows, by its layout. With `hasLayout`, tables and lists are told from other text. */
export function proposeZones(page: PDFPage, { objects, words }: ShownToo, hasLayout: boolean): ProposedZones {
  const lines = [...writtenLines(page), ...recognizedLines(words)];
  const turn = commonTurn(lines);
  const toReading = readingMatrix(turn);
  const upright = (rect: Rect) => transformRect(toReading, rect);

  const texts = lines
    .filter(line => turnOf(line) === turn)
    .map(({ matrix, width, size }) => ({
      rect: upright(transformRect(matrix, [0, -BELOW * size, width, ABOVE * size])),
      size,
    }));
  const added = objects.flatMap(object =>
    object.kind === 'text' ? { rect: upright(object.rect), size: object.style.size } : [],
  );
  // The columns of a table are those of the page as it lies in its file.
  const layout = hasLayout && turn === 0 ? layoutZones(page, words) : [];
  const images = [...ownImages(page), ...objects.flatMap(({ kind, rect }) => (kind === 'image' ? [rect] : []))];
  const zones = detectZones([...texts, ...added], images.map(upright), layout);
  const toPage = invertMatrix(toReading);
  return {
    zones: turn === 0 ? zones : zones.map(zone => ({ ...zone, rect: transformRect(toPage, zone.rect) })),
    found: layout.length,
  };
}

function writtenLines(page: PDFPage): PlacedLine[] {
  const { runs, allRuns } = salvagePageText(page, isOwnStream);
  return buildLines([...runs, ...allRuns.filter(({ style }) => !isVisible(style))]).map(line => {
    const { u, n, fs } = line.style;
    return { matrix: [...u, ...n, ...line.origin], width: lineWidth(line), size: fs };
  });
}

const recognizedLines = (words: readonly OcrWord[]): PlacedLine[] =>
  ocrLines(words).map(({ matrix, size, words }) => ({ matrix, size, width: words.at(-1)?.end ?? 0 }));

/** By how much the page has to be turned for a line to read upright; nothing for one that stands askew. */
function turnOf({ matrix: [a, b] }: PlacedLine) {
  if (Math.min(Math.abs(a), Math.abs(b)) > 0.02) return undefined;
  if (Math.abs(a) > Math.abs(b)) return a > 0 ? 0 : 180;
  return b > 0 ? 90 : 270;
}

function commonTurn(lines: readonly PlacedLine[]) {
  const widths = new Map([[0, 0]]);
  for (const line of lines) {
    const turn = turnOf(line);
    if (turn !== undefined) widths.set(turn, (widths.get(turn) ?? 0) + line.width);
  }
  return [...widths].reduce((most, next) => (next[1] > most[1] ? next : most))[0];
}

function layoutZones(page: PDFPage, words: readonly OcrWord[]): ReadingZone[] {
  const recognized = ocrLines(words).flatMap(({ matrix, size, words }) =>
    words.map(
      ({ text, start, end }): LayoutRun => ({
        x1: matrix[4] + start,
        x2: matrix[4] + end,
        y: matrix[5],
        size,
        text,
        bold: false,
      }),
    ),
  );
  const { zones } = detectLayout([...pageLayoutRuns(page), ...recognized]);
  return zones.map(zone => ({ ...zone, id: newZoneId() }));
}

function ownImages(page: PDFPage): Rect[] {
  const view = visibleBox(page);
  const seen = readPageObjects(page, isOwnStream)
    .filter(({ kind }) => kind !== 'form')
    .map(({ bbox }) => intersect(bbox, view))
    .filter(rect => rect !== null);
  return joinStrips(seen).filter(rect => areaOf(rect) < WHOLE_PAGE * areaOf(view));
}

function joinStrips(rects: readonly Rect[]): readonly Rect[] {
  return rects.reduce<Rect[]>((pictures, rect) => {
    const near = inflate(rect, STRIP_GAP);
    const touched = pictures.filter(picture => intersect(picture, near));
    return [...pictures.filter(picture => !touched.includes(picture)), touched.reduce(unionOf, rect)];
  }, []);
}
