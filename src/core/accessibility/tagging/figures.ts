import { type Rect, unionOf } from '../../geometry/geometry';
import type { PDFStream } from '../../pdf/pdflib';
import type { ContentPart, ContentPicture, ReadContent } from './readContent';

/** By what it is: a picture that was changed is another one. One that stands in the content has no stream. */
export type DrawnPicture = readonly (PDFStream | string)[];

/** In place of its description: a picture that only decorates, which nobody reads aloud. */
export const DECORATIVE = ' ';

export const picturesIn = ({ parts }: ReadContent): DrawnPicture[] =>
  parts.flatMap(part => (part.kind === 'inner' ? picturesIn(part.sheet) : part.kind === 'picture' ? [part.drawn] : []));

/** In points: how far the strips of a picture may lie apart, or over each other. */
const SEAM = 1;

/** Scanners and printer drivers cut a picture into strips or tiles, one after the other. */
export function joinStrips(before: ContentPart | undefined, next: ContentPicture): ContentPicture | undefined {
  if (before?.kind !== 'picture') return undefined;
  if (!isBeside(before.strip, next.whole) && !isBeside(before.whole, next.whole)) return undefined;
  const { isCutAway, ...seen } = before.isCutAway ? next : before;
  return {
    ...seen,
    ...(isCutAway && { isCutAway }),
    first: before.first,
    last: next.last,
    bbox: before.isCutAway || next.isCutAway ? seen.bbox : unionOf(before.bbox, next.bbox),
    whole: unionOf(before.whole, next.whole),
    strip: next.whole,
    drawn: [...before.drawn, ...next.drawn],
  };
}

/** Whether two boxes share an edge, from one of its ends on. */
function isBeside([x1, y1, x2, y2]: Rect, [left, bottom, right, top]: Rect) {
  const meet = (a: number, b: number) => Math.abs(a - b) < SEAM;
  const isAbove = meet(y1, top) || meet(y2, bottom);
  const isAside = meet(x1, right) || meet(x2, left);
  return (isAbove && meet(x1, left)) || (isAside && meet(y1, bottom));
}

/** What was written about pictures, for those that are still there: others have gone, changed or come since. */
export function followPictures(
  texts: readonly string[],
  before: readonly DrawnPicture[],
  now: readonly DrawnPicture[],
): string[] {
  const left: (DrawnPicture | undefined)[] = [...before];
  return now.map(picture => {
    const rank = left.findIndex(
      other => other?.length === picture.length && picture.every((part, index) => part === other[index]),
    );
    if (rank >= 0) left[rank] = undefined;
    return texts[rank] ?? '';
  });
}
