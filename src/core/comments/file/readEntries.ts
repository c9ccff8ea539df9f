import type { Fields } from '../../document/soundValues';
import type { Rgb } from '../../geometry/color';
import { inflate } from '../../geometry/geometry';
import { nameAt, numberAt, objectAt, textAt } from '../../pdf/objects';
import { rectOf } from '../../pdf/pageBoxes';
import type { PDFDict } from '../../pdf/pdflib';
import type { Annotation } from '../annotation';
import { colorAt, contentsOf, datesOf } from './entryValues';
import { SHAPES } from './readShape';

const LOCKED = 128;
export const YELLOW: Rgb = [1, 0.85, 0.1];

/**
 * The fields of a comment by the standard entries of an annotation, for `checkedComment`; one of which they say nothing
 * is undefined. Nothing for a kind that has no comment. `own` is the private copy of one that the editor has written,
 * whose frame is a point larger on each side than what it shows.
 */
export function readEntries(dict: PDFDict, now: string, own?: Annotation): Fields | undefined {
  const subtype = nameAt(dict, 'Subtype') ?? '';
  const readShape = Object.hasOwn(SHAPES, subtype) ? SHAPES[subtype] : undefined;
  const rect = rectOf(objectAt(dict, 'Rect'));
  const shape = rect ? readShape?.(dict, own ? inflate(rect, -1) : rect, own) : undefined;
  return (
    shape && {
      author: textAt(dict, 'T') ?? '',
      // Other programs put the name of their tool there.
      subject: own && (textAt(dict, 'Subj') ?? ''),
      ...datesOf(dict, now),
      contents: contentsOf(dict),
      color: colorAt(dict, 'C') ?? YELLOW,
      opacity: numberAt(dict, 'CA') ?? 1,
      locked: ((numberAt(dict, 'F') ?? 0) & LOCKED) !== 0,
      ...shape,
    }
  );
}
