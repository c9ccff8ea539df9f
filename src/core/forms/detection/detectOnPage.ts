import {
  applyMatrix,
  boundsUnder,
  centerOf,
  invertMatrix,
  type Matrix,
  multiplyMatrices,
  type Rect,
} from '../../geometry/geometry';
import type { PixelBox } from '../../ocr/picture/pixelBox';
import type { FormField } from '../fields/formField';
import { turnFor } from '../fields/newField';
import { tabSequence } from '../tabOrder';
import { type DetectionPrefs, detectFields, isCovered, type Namer } from './detectFields';
import type { FormShape } from './detectShapes';
import type { LabelWord } from './labels';
import { placesToFill } from './placesToFill';
import { shapeFields } from './shapeFields';
import { dotsInText, labelWords, printedWords, type TextItem } from './textPlaces';

/** The shapes of a page, found on its picture: upright as the page is seen, and straight. */
export interface PageShapes {
  shapes: readonly FormShape[];
  /** From its pixels to page space. */
  toPage: Matrix;
  dpi: number;
}

export interface FormPage extends PageShapes {
  items: readonly TextItem[];
  /** Recognised ones, where the page has no text. */
  words: readonly LabelWord[];
  /** How the page is seen, clockwise. */
  rotation: number;
}

/** A dotted line of the text is drawn a little below its letters. */
const BELOW_DOTS = 2;

/** What is read lower than that is the rest of a ruled line. */
const LEAST_WORD = 3;

/** The fields that a page asks for, in page space. They never cover the `existing` ones, and `names` gives them theirs. */
export function detectOnPage(page: FormPage, existing: readonly Rect[], names: Namer, prefs: DetectionPrefs) {
  const { dpi, toPage, rotation } = page;
  const toPoints: Matrix = [72 / dpi, 0, 0, -72 / dpi, 0, 0];
  const toSeen = multiplyMatrices(invertMatrix(toPage), toPoints);
  const items = page.items.map(item => ({ ...item, transform: multiplyMatrices(item.transform, toSeen) }));
  const occupied = existing.map(rect => placedUnder(toSeen, rect));

  const dots = dotsInText(items).map(([x1, y1, x2, y2]): Rect => [x1, y1 - BELOW_DOTS, x2, y2]);
  const inPoints = ({ x0, x1, y0, y1 }: PixelBox) => boundsUnder(toPoints, [x0, y0, x1 + 1, y1 + 1]);
  const shapes = page.shapes
    .map(({ box, labels, ...shape }) => ({ ...shape, rect: inPoints(box), labels: labels?.map(inPoints) }))
    .filter(({ kind, rect }) => !((kind === 'line' || kind === 'comb') && isCovered(rect, dots)));
  // Boxes in a table are called by their row and column, also where letters draw them.
  const inTables = shapes.flatMap(({ kind, rect, labels }) => (kind === 'checkbox' && labels ? [rect] : []));
  const ofText = detectFields(items, [...occupied, ...inTables], names, prefs);
  // What was read upon the dots themselves is no label.
  const lines = shapes.flatMap(({ kind, rect: [x1, y1, x2, y2] }): Rect[] =>
    kind === 'line' ? [[x1, y1 - BELOW_DOTS, x2, y2]] : [],
  );
  const recognised = page.words.flatMap(({ text, rect }) => {
    const placed = placedUnder(toSeen, rect);
    const [x, y] = centerOf(placed);
    const isOnLine = lines.some(([x1, y1, x2, y2]) => x > x1 && x < x2 && y > y1 && y < y2);
    return isOnLine || placed[3] - placed[1] < LEAST_WORD ? [] : asItem(text, placed);
  });
  const words = labelWords([...items, ...recognised]);
  const ofShapes = shapeFields(
    placesToFill(shapes, printedWords(items), words),
    words,
    [...occupied, ...ofText.map(({ rect }) => rect)],
    names,
  );

  const toPageAgain = invertMatrix(toSeen);
  // The Tab key goes from field to field as one reads.
  return tabSequence([...ofText, ...ofShapes], 'rows')
    .map(
      (field): FormField => ({
        ...field,
        rect: placedUnder(toPageAgain, field.rect),
        // The paper has its own.
        appearance: { border: null },
        ...turnFor(rotation),
      }),
    )
    .filter(({ rect }) => !isCovered(rect, existing));
}

const asItem = (str: string, [x1, y1, x2, y2]: Rect): TextItem => {
  const height = y2 - y1;
  return { str, transform: [height, 0, 0, height, x1, y1 + 0.2 * height], width: x2 - x1, height };
};

const inHundredths = (length: number) => Math.round(100 * length) / 100;

/** The field stays straight and as large as it is, though the page be scanned askew. */
function placedUnder(matrix: Matrix, rect: Rect): Rect {
  const [x, y] = applyMatrix(matrix, centerOf(rect));
  const [width, height] = [rect[2] - rect[0], rect[3] - rect[1]];
  const isLying = Math.abs(matrix[1]) > Math.abs(matrix[0]);
  const [across, up] = isLying ? [height / 2, width / 2] : [width / 2, height / 2];
  return [x - across, y - up, x + across, y + up].map(inHundredths) as unknown as Rect;
}
