import { joinBytes } from '../../shared/joinBytes';
import type { Rect } from '../document/geometry';
import { cloneDirect } from './cloneDirect';
import { deflate } from './deflate';
import { asStream, deleteEntries, entryAt, holderOf, oneOrManyAt, setEntries } from './objects';
import {
  type PDFDocument,
  type PDFObject,
  type PDFPage,
  PDFPageLeaf,
  PDFPageTree,
  PDFRawStream,
  PDFRef,
} from './pdflib';
import { readableBytes } from './streamBytes';

/**
 * Turns pages of a file into drawings of another one: forms that any content can paint. What several pages share, such as
 * fonts and images, is copied once.
 */
export class PageDrawings {
  private readonly refs = new Map<PDFRef, PDFRef>();

  constructor(
    private readonly source: PDFDocument,
    private readonly out: PDFDocument,
  ) {}

  /** The page's own content within `box`, in page space. */
  async draw({ node }: PDFPage, box: Rect): Promise<PDFRef> {
    const { context } = this.out;
    const streams = oneOrManyAt(node, 'Contents').flatMap(item => asStream(item) ?? []);
    const [only] = streams;
    const drawing =
      only && streams.length === 1
        ? this.copy(only)
        : PDFRawStream.of(
            context.obj({ Filter: 'FlateDecode' }),
            await deflate(joinBytes(streams.flatMap(stream => [readableBytes(stream) ?? new Uint8Array(), LINE_FEED]))),
          );
    const resources = entryAt(holderOf(node, 'Resources'), 'Resources');
    deleteEntries(drawing.dict, 'Length');
    setEntries(drawing.dict, {
      Type: 'XObject',
      Subtype: 'Form',
      BBox: box,
      Resources: resources ? this.copy(resources) : {},
    });
    return context.register(drawing);
  }

  private copy<Kind extends PDFObject>(object: Kind): Kind {
    const waiting: PDFRef[] = [];
    const exchange = (value: PDFObject) => {
      if (!(value instanceof PDFRef)) return value;
      let to = this.refs.get(value);
      if (!to) {
        to = this.out.context.nextRef();
        this.refs.set(value, to);
        waiting.push(value);
      }
      return to;
    };
    const copied = cloneDirect(object, this.out.context, exchange);
    for (let from = waiting.pop(); from; from = waiting.pop()) {
      const found = this.source.context.lookup(from);
      if (!found || found instanceof PDFPageLeaf || found instanceof PDFPageTree) continue;
      this.out.context.assign(this.refs.get(from) as PDFRef, cloneDirect(found, this.out.context, exchange));
    }
    return copied;
  }
}

const LINE_FEED = Uint8Array.of(10);
