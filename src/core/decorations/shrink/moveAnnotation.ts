import { applyMatrix, boundsUnder, type Matrix } from '../../geometry/geometry';
import { asList, asNumber, objectAt, setEntry } from '../../pdf/objects';
import { rectOf } from '../../pdf/pageBoxes';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';

const PLACES = ['QuadPoints', 'Vertices', 'L', 'CL'];

const rounded = (value: number) => Math.round(value * 1000) / 1000;

/** An even count of numbers, or nothing. */
function pointsMoved(list: PDFObject | undefined, matrix: Matrix): number[] | undefined {
  const numbers = asList(list)?.map(asNumber);
  if (!numbers || numbers.length % 2 || numbers.includes(undefined)) return undefined;
  return numbers.flatMap((x, at) =>
    at % 2 ? [] : applyMatrix(matrix, [x as number, numbers[at + 1] as number]).map(rounded),
  );
}

/** Takes an annotation along with what it stands on. Readers fit its look into the new place. */
export function moveAnnotation(annotation: PDFDict, matrix: Matrix) {
  const rect = rectOf(objectAt(annotation, 'Rect'));
  if (rect) setEntry(annotation, 'Rect', boundsUnder(matrix, rect).map(rounded));
  for (const key of PLACES) {
    const points = pointsMoved(objectAt(annotation, key), matrix);
    if (points) setEntry(annotation, key, points);
  }
  for (const key of ['InkList', 'Path']) {
    const strokes = asList(objectAt(annotation, key))?.map(stroke => pointsMoved(stroke, matrix));
    if (strokes && !strokes.includes(undefined)) setEntry(annotation, key, strokes);
  }
  const margins = asList(objectAt(annotation, 'RD'))?.map(asNumber);
  const scale = Math.hypot(matrix[0], matrix[1]);
  if (margins?.length === 4 && !margins.includes(undefined))
    setEntry(
      annotation,
      'RD',
      margins.map(margin => rounded((margin as number) * scale)),
    );
}
