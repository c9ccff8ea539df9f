import { isName } from '../content/operands';
import { changedSpace, innerSpace } from '../content/spaces';
import { IDENTITY, type Matrix } from '../geometry/geometry';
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
}

/** The images that a page draws, by itself or in its forms. */
export function* imagesOnPage({ streams }: Pick<PageText, 'streams'>): Generator<DrawnImage> {
  const page = streams.get('');
  if (page) yield* imagesOf(page, IDENTITY, streams);
}

function* imagesOf(content: ContentText, base: Matrix, streams: PageText['streams']): Generator<DrawnImage> {
  const saved: Matrix[] = [];
  let ctm = base;
  for (const [op, operation] of content.ops.entries()) {
    const name = operation.args.at(-1);
    if (operation.op === 'q') saved.push(ctm);
    else if (operation.op === 'Q') ctm = saved.pop() ?? ctm;
    else if (operation.op === 'cm') ctm = changedSpace(operation, ctm);
    else if (operation.op === 'BI') yield { content, op, ctm };
    else if (operation.op === 'Do' && isName(name)) {
      const drawn = streamAt(dictAt(content.resources, 'XObject'), name.v);
      const inner = streams.get(formId(content, name.v, op));
      if (drawn && nameAt(drawn.dict, 'Subtype') === 'Image') yield { image: drawn, content, op, ctm };
      else if (inner) yield* imagesOf(inner, innerSpace(drawn?.dict, ctm), streams);
    }
  }
}
