import { isName } from '../content/operands';
import { type Paint, PaintWalk, PLAIN_PAINT, paintInForm, seenOfImage } from '../content/paints';
import type { Matrix, Rect } from '../geometry/geometry';
import { dictAt, nameAt, streamAt } from '../pdf/objects';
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
  const walk = new PaintWalk(content.ops, content.resources, around);
  for (const [op, { op: operator, args }] of content.ops.entries()) {
    walk.take(op);
    if (operator !== 'BI' && operator !== 'Do') continue;
    const { paint } = walk;
    const name = args.at(-1);
    const drawn =
      operator === 'Do' && isName(name) ? streamAt(dictAt(content.resources, 'XObject'), name.v) : undefined;
    if (operator === 'BI' || nameAt(drawn?.dict, 'Subtype') === 'Image') {
      const seen = seenOfImage(paint);
      if (seen) yield { ...(drawn && { image: drawn }), content, op, ctm: paint.space, seen };
    } else if (isName(name)) {
      const inner = streams.get(formId(content, name.v, op));
      if (inner) yield* imagesOf(inner, paintInForm(drawn?.dict, paint), streams);
    }
  }
}
