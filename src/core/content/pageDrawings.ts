import { joinBytes } from '../../shared/joinBytes';
import type { Rect, Size } from '../geometry/geometry';
import { cloneDirect } from '../pdf/cloneDirect';
import { ancestry, asStream, deleteEntries, dictAt, entryAt, oneOrManyAt, setEntries, setEntry } from '../pdf/objects';
import { seenOf } from '../pdf/pageAlone';
import { uprightFrame, visibleBox } from '../pdf/pageBoxes';
import {
  type PDFDict,
  type PDFDocument,
  type PDFObject,
  type PDFPage,
  PDFRawStream,
  PDFRef,
  PDFStream,
} from '../pdf/pdflib';
import { contentStream, deflate } from '../pdf/streams/deflate';
import { readableBytes } from '../pdf/streams/streamBytes';
import { type PlacedLook, paintLooks } from './annotationDrawings';
import { addResource, ownResources } from './resources';
import { withoutSurplusRestores } from './surplusRestores';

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

  /**
   * The page's own content within `box`, in page space, and these annotations over it. A form gives back the graphics
   * state as it was, whatever the page leaves open. The page's /Group stays out: thin lines would turn pale.
   */
  async draw({ node }: PDFPage, box: Rect, looks: readonly PlacedLook[] = []): Promise<PDFRef> {
    const { context } = this.out;
    const holder = ancestry(node).find(node => dictAt(node, 'Resources'));
    // Pages that share them go on doing so.
    const entry = entryAt(holder, 'Resources');
    const resources = this.copy(entry ?? context.obj({}));
    const content = this.form(await this.contentOf(node), box, resources);
    if (looks.length === 0) return content;
    // Old looks have none of their own, and draw with those of the page.
    const own = ownResources(context.lookup(resources) as PDFDict);
    const name = addResource(own, 'XObject', content);
    const copied = looks.map(look => ({
      ...look,
      form: this.copy(look.form),
      layer: look.layer && this.copy(look.layer),
    }));
    return this.form(await contentStream(context, [`/${name} Do`, ...paintLooks(copied, own)]), box, own);
  }

  /** The page in its `uprightFrame`, with these annotations over it. */
  async drawUpright(page: PDFPage, looks: readonly PlacedLook[] = []): Promise<{ drawing: PDFRef; size: Size }> {
    const { matrix, ...size } = uprightFrame(page);
    const drawing = await this.draw(page, visibleBox(page), looks);
    const form = this.out.context.lookup(drawing) as PDFStream;
    setEntry(form.dict, 'Matrix', matrix);
    return { drawing, size };
  }

  /** Where a layer of the file went, if a drawing has it. */
  copyOf(ref: PDFRef): PDFRef | undefined {
    return this.refs.get(ref);
  }

  private form(content: PDFStream, BBox: Rect, Resources: PDFObject): PDFRef {
    setEntries(content.dict, { Type: 'XObject', Subtype: 'Form', BBox, Resources });
    return this.out.context.register(content);
  }

  private async contentOf(node: PDFDict): Promise<PDFStream> {
    const streams = oneOrManyAt(node, 'Contents').flatMap(item => asStream(item) ?? []);
    const [only] = streams;
    if (only && streams.length === 1) {
      const data = readableBytes(only, MAX_CHECKED_BYTES);
      const mended = data && withoutSurplusRestores(data);
      // To compress it again would take longer than all else.
      return mended ? this.compressed(mended) : this.asItIs(only);
    }
    const joined = joinBytes(streams.flatMap(stream => [readableBytes(stream) ?? new Uint8Array(), LINE_FEED]));
    return this.compressed(withoutSurplusRestores(joined) ?? joined);
  }

  private async compressed(data: Uint8Array<ArrayBuffer>) {
    return PDFRawStream.of(this.out.context.obj({ Filter: 'FlateDecode' }), await deflate(data));
  }

  private asItIs(stream: PDFStream) {
    const dict = this.out.context.obj({}) as PDFDict;
    for (const key of ['Filter', 'DecodeParms']) {
      const entry = entryAt(stream.dict, key);
      if (entry) setEntries(dict, { [key]: this.copy(entry) });
    }
    return PDFRawStream.of(dict, stream.getContents());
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
      const found = seenOf(this.source.context.lookup(from));
      if (!found) continue;
      // The length is written anew, and often an object of its own.
      if (found instanceof PDFStream) deleteEntries(found.dict, 'Length');
      this.out.context.assign(this.refs.get(from) as PDFRef, cloneDirect(found, this.out.context, exchange));
    }
    return copied;
  }
}

/** No page that people print has more content. */
const MAX_CHECKED_BYTES = 32 * 1024 * 1024;
const LINE_FEED = Uint8Array.of(10);
