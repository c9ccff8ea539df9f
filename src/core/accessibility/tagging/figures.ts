import type { PDFStream } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import type { Sheet } from './readContent';

/** By what it is: a picture that was changed is another one. One that stands in the content has no stream. */
export type DrawnPicture = PDFStream | string;

export const picturesIn = ({ parts, ops, data }: Sheet): DrawnPicture[] =>
  parts.flatMap(part => {
    if (part.kind === 'inner') return picturesIn(part.sheet);
    if (part.kind !== 'picture') return [];
    return part.drawn ?? latin1(data.subarray(ops[part.first]?.start, ops[part.first]?.end));
  });

/** What was written about pictures, for those that are still there: others have gone, changed or come since. */
export function followPictures(
  texts: readonly string[],
  before: readonly DrawnPicture[],
  now: readonly DrawnPicture[],
): string[] {
  const left = [...before];
  return now.map(picture => {
    const rank = left.indexOf(picture);
    if (rank >= 0) left[rank] = '';
    return texts[rank] ?? '';
  });
}
