import { type LiteralDict, setEntries } from '../pdf/objects';
import type { PDFContext, PDFDocument, PDFRef } from '../pdf/pdflib';
import { contentStream } from '../pdf/streams/deflate';
import { Content } from './content';
import { type Package, resolvePart } from './package';
import { createSubstitutes } from './substitutes';
import { XpsFont } from './xpsFont';
import { takePicture, type XpsPicture } from './xpsPicture';

/** Each one that waits holds its data in the memory. */
const MOST_PENDING = 20;

/** What the pages of a document share. Fonts and pictures enter the PDF once, at their first use. */
export class Conversion {
  readonly substitutes;
  /** Missing in the file, damaged, or in a format that no PDF can hold. */
  lostPictures = 0;
  private readonly fonts = new Map<string, XpsFont | undefined>();
  private readonly fontOfReference = new Map<string, XpsFont | undefined>();
  private readonly pictures = new Map<string, XpsPicture | undefined>();
  private readonly alphas = new Map<string, PDFRef>();
  private readonly written = { length: 0 };
  private pending: Promise<void>[] = [];

  private readonly context: PDFContext;

  constructor(
    private readonly doc: PDFDocument,
    readonly parts: Package,
  ) {
    this.context = doc.context;
    this.substitutes = createSubstitutes(doc);
  }

  newContent = () => new Content(this.context, this.written);

  /** Nothing for a font that is missing or damaged. */
  font(reference: string, base: string): XpsFont | undefined {
    return once(this.fontOfReference, `${base} ${reference}`, () => {
      const name = resolvePart(reference, base);
      const place = Number(/#(\d+)$/.exec(reference)?.[1] ?? 0);
      return once(this.fonts, `${name}#${place}`, () => this.readFont(name, place));
    });
  }

  private readFont(name: string, place: number) {
    const bytes = this.parts.get(name);
    try {
      return bytes && new XpsFont(this.context, bytes, name.slice(name.lastIndexOf('/') + 1), place);
    } catch {
      return undefined;
    }
  }

  /** Nothing for a picture that is missing, or that a PDF can't hold. */
  picture(reference: string, base: string): XpsPicture | undefined {
    return once(this.pictures, resolvePart(reference, base), () => {
      const bytes = this.parts.get(reference, base);
      const picture = bytes && takePicture(this.context, bytes, isSound => this.pending.push(this.count(isSound)));
      if (!picture) this.lostPictures++;
      return picture;
    });
  }

  private async count(isSound: Promise<boolean>) {
    if (!(await isSound)) this.lostPictures++;
  }

  /** The graphics state in which everything is drawn this opaque. */
  alpha(opacity: number): PDFRef {
    const written = opacity.toFixed(3);
    return once(this.alphas, written, () => this.register({ ca: Number(written), CA: Number(written) }));
  }

  register(entries: LiteralDict): PDFRef {
    return this.context.register(this.context.obj(entries));
  }

  /** A stream of this content, which is compressed later. */
  stream(content: Content, entries: LiteralDict = {}): PDFRef {
    const ref = this.context.nextRef();
    const write = async () => {
      const stream = await contentStream(this.context, content.take());
      setEntries(stream.dict, entries);
      this.context.assign(ref, stream);
    };
    this.pending.push(write());
    return ref;
  }

  /** Waits for what was left for later, when that is much. */
  async settle(most = MOST_PENDING) {
    if (this.pending.length <= most) return;
    const { pending } = this;
    this.pending = [];
    await Promise.all(pending);
  }

  async finish() {
    await this.settle(0);
    await this.substitutes.write(this.doc);
    for (const font of this.fonts.values()) font?.write();
  }
}

function once<Value>(known: Map<string, Value>, key: string, make: () => Value): Value {
  if (!known.has(key)) known.set(key, make());
  return known.get(key) as Value;
}
