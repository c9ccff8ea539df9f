import type { AddedObject } from '../../addedObjects/addedObject';
import { isOwnStream } from '../../content/pageContent';
import {
  areaOf,
  inflate,
  intersect,
  invertMatrix,
  type Matrix,
  multiplyMatrices,
  type Rect,
  transformRect,
  unionOf,
} from '../../document/geometry';
import { readingMatrix } from '../../document/viewGeometry';
import { ocrLines, readingTurn } from '../../ocr/words/ocrLines';
import type { OcrWord } from '../../ocr/words/ocrWord';
import { readPageObjects } from '../../pageObjects/scan';
import { visibleBox } from '../../pages/pageBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import type { PageText } from '../../text/pageText';
import { salvagePageText } from '../../text/readPageText';
import { detectLayout } from './detectLayout';
import { detectZones } from './detectZones';
import type { LayoutRun } from './layoutLines';
import { layoutRuns } from './pageLayoutRuns';
import type { ReadingZone } from './readingZone';
import { newZoneId } from './readingZones';

/** What is shown on a page, and is not in its own content yet. */
export interface ShownToo {
  objects: readonly AddedObject[];
  words: readonly OcrWord[];
}

export interface ProposedZones {
  zones: readonly ReadingZone[];
  /** How many of them are tables and lists that were found by the layout. */
  found: number;
}

/** Of the page: a picture that covers more is a scan, or lies behind everything. */
const WHOLE_PAGE = 0.85;
/** In points: many programs cut a picture into strips. */
const STRIP_GAP = 1;

/** Zones for all that a page shows. Its tables and lists are looked for if `withLayout` says so. */
export function proposeZones(page: PDFPage, { objects, words }: ShownToo, withLayout: boolean): ProposedZones {
  const text = salvagePageText(page, isOwnStream);
  const turn = turnOf(text) ?? (words.length ? readingTurn(words) : 0);
  const toReading = readingMatrix(turn);
  const runs = [
    ...layoutRuns(text, toReading),
    ...recognizedRuns(words, toReading),
    ...objects.flatMap(object => addedRuns(object, toReading)),
  ];
  // The rows of a table are those of the page as it lies in its file.
  const layout = withLayout && turn === 0 ? detectLayout(runs).zones.map(zone => ({ ...zone, id: newZoneId() })) : [];
  const added = objects.flatMap(({ kind, rect }) => (kind === 'image' ? [rect] : []));
  const images = [...ownImages(page), ...added].map(rect => transformRect(toReading, rect));
  const toPage = invertMatrix(toReading);
  return {
    zones: detectZones(runs, images, layout).map(zone => ({ ...zone, rect: transformRect(toPage, zone.rect) })),
    found: layout.length,
  };
}

/** By how much most of the text is turned, clockwise. */
function turnOf({ allRuns }: PageText): number | undefined {
  const letters = new Map<number, number>();
  for (const { style, glyphs } of allRuns) {
    const quarters = Math.round(Math.atan2(style.u[1], style.u[0]) / (Math.PI / 2));
    const turn = ((quarters + 4) % 4) * 90;
    letters.set(turn, (letters.get(turn) ?? 0) + glyphs.length);
  }
  return [...letters].sort((a, b) => b[1] - a[1])[0]?.[0];
}

const recognizedRuns = (words: readonly OcrWord[], toReading: Matrix): LayoutRun[] =>
  ocrLines(words).flatMap(({ matrix, size, words }) => {
    const [, , , , x, y] = multiplyMatrices(matrix, toReading);
    return words.map(({ text, start, end }) => ({ x1: x + start, x2: x + end, y, size, text, bold: false }));
  });

function addedRuns(object: AddedObject, toReading: Matrix): LayoutRun[] {
  if (object.kind !== 'text') return [];
  const { size } = object.style;
  const [x1, bottom, x2, top] = transformRect(toReading, object.rect);
  const lines = object.text.split('\n');
  const step = (top - bottom) / lines.length;
  return lines.map((text, at) => ({ x1, x2, y: top - at * step - 0.85 * size, size, text, bold: false }));
}

function ownImages(page: PDFPage): Rect[] {
  const view = visibleBox(page);
  const seen = readPageObjects(page, isOwnStream)
    .filter(({ kind }) => kind !== 'form')
    .map(({ bbox }) => intersect(bbox, view))
    .filter(rect => rect !== null);
  return joinStrips(seen).filter(rect => areaOf(rect) < WHOLE_PAGE * areaOf(view));
}

const joinStrips = (rects: readonly Rect[]) =>
  rects.reduce<Rect[]>((pictures, rect) => {
    const near = inflate(rect, STRIP_GAP);
    const touched = pictures.filter(picture => intersect(picture, near));
    return [...pictures.filter(picture => !touched.includes(picture)), touched.reduce(unionOf, rect)];
  }, []);
