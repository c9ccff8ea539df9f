import type { AddedObject } from '../../addedObjects/addedObject';
import { isOwnStream } from '../../content/pageContent';
import { unitBox } from '../../content/spaces';
import { drawnMarks } from '../../exports/pages/drawnMarks';
import { type DrawnPath, graphicRegions } from '../../exports/pages/graphicRegions';
import { readableRuns } from '../../exports/pages/pageLines';
import { pageWords } from '../../exports/pages/pageWords';
import { type UprightPage, uprightPage, writingOf } from '../../exports/pages/uprightPage';
import {
  areaOf,
  inflate,
  intersect,
  invertMatrix,
  isInRect,
  type Matrix,
  multiplyMatrices,
  type Rect,
  transformRect,
  unionOf,
} from '../../geometry/geometry';
import { readingMatrix } from '../../geometry/viewGeometry';
import { ocrLines, readingTurn } from '../../ocr/words/ocrLines';
import type { PDFPage } from '../../pdf/pdflib';
import { imagesOnPage } from '../../text/imagesOnPage';
import type { OcrWord } from '../../text/ocrWord';
import type { PageText } from '../../text/pageText';
import { salvagePageText } from '../../text/readPageText';
import { detectLayout } from './detectLayout';
import { detectZones } from './detectZones';
import type { LayoutRun } from './layoutLines';
import { layoutRuns } from './pageLayoutRuns';
import type { ReadingZone } from './readingZone';
import { newZoneId } from './zoneId';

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

/** In points: many programs cut a picture into strips. */
const STRIP_GAP = 1;
/** In points: what is lower is a bullet or a rule, and in a form a part of its drawing. */
const [LOWEST, LOWEST_IN_FORM] = [4, 20];
/** Of the page: strips that cover more are a scan. */
const WHOLE_PAGE = 0.85;

/** Zones for all that a page shows. Its tables and lists are looked for if `withLayout` says so. */
export function proposeZones(page: PDFPage, { objects, words }: ShownToo, withLayout: boolean): ProposedZones {
  const text = salvagePageText(page, isOwnStream);
  const upright = uprightPage(page, writingOf(text.allRuns));
  const turn = text.allRuns.length || !words.length ? upright.turn : readingTurn(words);
  const toReading = readingMatrix(turn);
  const toPage = invertMatrix(toReading);

  const added = objects.flatMap(({ kind, rect }) => (kind === 'image' ? [rect] : []));
  const { paths, lines } = drawnMarks(text, upright);
  const figures = [...figuresOn(text, upright, paths), ...added].map(rect => transformRect(toReading, rect));
  const isLabel = ({ x1, x2, y, size }: LayoutRun) =>
    figures.some(figure => isInRect([(x1 + x2) / 2, y + size / 3], figure));
  const runs = [
    ...layoutRuns(text, toReading).filter(run => !isLabel(run)),
    ...recognizedRuns(words, toReading),
    ...objects.flatMap(object => addedRuns(object, toReading)),
  ];
  // The rows of a table are those of the page as it lies in its file.
  const findLayout = () => {
    const toOwnSpace = invertMatrix(upright.matrix);
    const found = detectLayout(
      runs,
      lines.map(line => transformRect(toOwnSpace, line)),
    );
    return found.zones.map(zone => ({ ...zone, id: newZoneId() }));
  };
  const layout = withLayout && turn === 0 ? findLayout() : [];
  return {
    zones: detectZones(runs, figures, layout).map(zone => ({ ...zone, rect: transformRect(toPage, zone.rect) })),
    found: layout.length,
  };
}

/** Pictures, and drawings with their labels, in page space. */
function figuresOn(text: PageText, upright: UprightPage, paths: readonly DrawnPath[]): Rect[] {
  const words = pageWords(readableRuns(text), upright).map(
    ({ x, y, width, height }): Rect => [x, y - 0.2 * height, x + width, y + 0.8 * height],
  );
  const toPage = invertMatrix(upright.matrix);
  const drawn = graphicRegions(paths, words, upright).map(rect => transformRect(toPage, rect));
  const isLow = ([x1, y1, x2, y2]: Rect, least: number) => Math.min(x2 - x1, y2 - y1) < least;
  // Clips too cut a picture into strips, which may be low.
  const images = Array.from(imagesOnPage(text)).flatMap(({ content, ctm, seen }) =>
    isLow(unitBox(ctm), content.caller ? LOWEST_IN_FORM : LOWEST) ? [] : [seen],
  );
  const isPart = (rect: Rect) => areaOf(rect) < WHOLE_PAGE * areaOf(upright.view);
  const seen = [...drawn, ...images].map(rect => intersect(rect, upright.view)).filter(rect => rect !== null);
  return joinTouching(seen.filter(isPart)).filter(rect => isPart(rect) && !isLow(rect, LOWEST));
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

const joinTouching = (rects: readonly Rect[]) =>
  rects.reduce<Rect[]>((figures, rect) => {
    const near = inflate(rect, STRIP_GAP);
    const touched = figures.filter(figure => intersect(figure, near));
    return [...figures.filter(figure => !touched.includes(figure)), touched.reduce(unionOf, rect)];
  }, []);
