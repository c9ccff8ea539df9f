import { isName } from '../content/operands';
import { type Paint, PLAIN_PAINT, paintInForm, paintingsOf, paintsImage, seenOfImage } from '../content/paints';
import type { Matrix, Rect } from '../geometry/geometry';
import type { PDFStream } from '../pdf/pdflib';
import { formId } from './glyphs/operations';
import type { ContentText, PageText } from './pageText';

export interface DrawnImage {
  /** Absent for one that stands in the content itself: its operation tells. */
  image?: PDFStream;
  content: ContentText;
  op: number;
  ctm: Matrix;
  /** Around what the clip leaves of it: office programs crop a picture by that. */
  seen: Rect;
}

/** The images that a page shows, by itself or in its forms. */
export function* imagesOnPage({ streams }: Pick<PageText, 'streams'>): Generator<DrawnImage> {
  const page = streams.get('');
  if (page) yield* imagesOf(page, PLAIN_PAINT, streams);
}

function* imagesOf(content: ContentText, around: Paint, streams: PageText['streams']): Generator<DrawnImage> {
  const { ops, resources } = content;
  for (const { rank, operation, paint, drawn } of paintingsOf(ops, resources, around)) {
    if (paintsImage(operation, resources)) {
      const seen = seenOfImage(paint);
      if (seen) yield { ...(drawn && { image: drawn }), content, op: rank, ctm: paint.space, seen };
      continue;
    }
    const name = operation.args.at(-1);
    const form = drawn && isName(name) ? streams.get(formId(content, name.v, rank)) : undefined;
    if (form) yield* imagesOf(form, paintInForm(drawn?.dict, paint), streams);
  }
}
