import { joinBytes } from '../../shared/joinBytes';
import type { Rect } from '../document/geometry';
import { type PlacedLook, paintLooks } from './annotationDrawings';
import { cloneDirect } from './cloneDirect';
import { contentStream, deflate } from './deflate';
import { asDict, asStream, entryAt, inheritedAt, nameText, oneOrManyAt, setEntries } from './objects';
import {
  PDFCatalog,
  type PDFDict,
  type PDFDocument,
  type PDFName,
  type PDFObject,
  type PDFPage,
  PDFPageLeaf,
  PDFPageTree,
  PDFRawStream,
  PDFRef,
  type PDFStream,
} from './pdflib';
import { readableBytes } from './streamBytes';

/** They are not seen, and may lead through the whole document. A length is written anew. */
const UNSEEN = new Set(['AF', 'Length', 'Metadata', 'PieceInfo', 'Parent', 'SD', 'Thumb']);

/**
 * Turns pages of a file into drawings of another one: forms that any content can paint. What several pages share, such as
 * fonts and images, is copied once.
 */
export class PageDrawings {
  private readonly refs = new Map<PDFRef, PDFRef>();
  /** Nothing is there: it is written as null. */
  private readonly gone: PDFRef;

  constructor(
    private readonly source: PDFDocument,
    private readonly out: PDFDocument,
  ) {
    this.gone = out.context.nextRef();
  }

  /**
   * The page's own content within `box`, in page space, and these annotations over it. A form gives back the graphics
   * state as it was, whatever the page leaves open. The page's /Group stays out: thin lines would turn pale.
   */
  async draw({ node }: PDFPage, box: Rect, looks: readonly PlacedLook[] = []): Promise<PDFRef> {
    const { context } = this.out;
    const resources = asDict(inheritedAt(node, 'Resources'));
    const content = this.form(await this.contentOf(node), box, resources && this.copy(resources));
    if (looks.length === 0) return content;
    const own = context.obj({ XObject: { Page: content } }) as PDFDict;
    const copied = looks.map(look => ({
      ...look,
      form: this.copy(look.form),
      layer: look.layer && this.copy(look.layer),
    }));
    return this.form(await contentStream(context, ['/Page Do', ...paintLooks(copied, own)]), box, own);
  }

  /** Where a layer of the file went, if a drawing has it. */
  copyOf(ref: PDFRef): PDFRef | undefined {
    return this.refs.get(ref);
  }

  private form(content: PDFStream, BBox: Rect, resources: PDFDict | undefined): PDFRef {
    setEntries(content.dict, { Type: 'XObject', Subtype: 'Form', BBox, Resources: resources ?? {} });
    return this.out.context.register(content);
  }

  /** One stream is taken as it is: to decode them takes longer than all else. */
  private async contentOf(node: PDFDict): Promise<PDFStream> {
    const { context } = this.out;
    const streams = oneOrManyAt(node, 'Contents').flatMap(item => asStream(item) ?? []);
    const [only] = streams;
    if (only && streams.length === 1) {
      const dict = context.obj({}) as PDFDict;
      for (const key of ['Filter', 'DecodeParms']) {
        const entry = entryAt(only.dict, key);
        if (entry) setEntries(dict, { [key]: this.copy(entry) });
      }
      return PDFRawStream.of(dict, only.getContents());
    }
    const parts = streams.flatMap(stream => [readableBytes(stream) ?? new Uint8Array(), LINE_FEED]);
    return PDFRawStream.of(context.obj({ Filter: 'FlateDecode' }), await deflate(joinBytes(parts)));
  }

  private copy<Kind extends PDFObject>(object: Kind): Kind {
    const waiting: PDFRef[] = [];
    const exchange = (value: PDFObject, key?: PDFName) => {
      if (!(value instanceof PDFRef)) return value;
      if (key && UNSEEN.has(nameText(key))) return this.gone;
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
      if (!found || isElsewhere(found)) continue;
      this.out.context.assign(this.refs.get(from) as PDFRef, cloneDirect(found, this.out.context, exchange));
    }
    return copied;
  }
}

const isElsewhere = (object: PDFObject) =>
  object instanceof PDFPageLeaf || object instanceof PDFPageTree || object instanceof PDFCatalog;

const LINE_FEED = Uint8Array.of(10);
