import { place } from '../../content/writeContent';
import { inflate, type Rect } from '../../geometry/geometry';
import { localFrame } from '../../geometry/viewGeometry';
import { asStream, type LiteralDict, setEntries } from '../../pdf/objects';
import type { PDFDocument, PDFFont, PDFRef, PDFStream } from '../../pdf/pdflib';
import { uprightMatrix } from '../../pictures/embedPicture';
import type { TextFonts } from '../../systemFonts/drawPiece';
import type { FontsFor } from '../../systemFonts/fontsFor';
import { type Annotation, isWritten, type Stamp } from '../annotation';
import { annotationBounds } from '../shape/bounds';
import { drawShape } from './drawShape';
import { drawTextStamp, drawWritten } from './drawText';

/** A page can have thousands of marks, whose few operators take longer to compress than all else does. */
const SHORT = 300;

/** Readers smooth the edges of what a comment draws. */
export const appearanceRect = (comment: Annotation): Rect => inflate(annotationBounds(comment), 1);

/**
 * What the screen shows of a comment, as a form in page space. A stamp is drawn with its picture, if it is given, else
 * with its label.
 */
export function writeAppearance(
  { context }: PDFDocument,
  fontsFor: FontsFor,
  comment: Annotation,
  picture?: PDFRef,
): PDFRef {
  const names = new Map<PDFFont, string>();
  const fonts: TextFonts = {
    fontsFor,
    nameOf(font) {
      const name = names.get(font) ?? `F${names.size + 1}`;
      names.set(font, name);
      return name;
    },
  };
  const form = (content: readonly string[], Resources: LiteralDict, more?: LiteralDict) => {
    const text = content.join('\n');
    const stream = text.length < SHORT ? context.stream(text) : context.flateStream(text);
    setEntries(stream.dict, { Type: 'XObject', Subtype: 'Form', BBox: appearanceRect(comment), Resources, ...more });
    return context.register(stream);
  };

  const image = picture && asStream(context.lookup(picture));
  const content = [...drawShape(comment), ...drawInside(comment, fonts, image)];
  const resources = {
    Font: names.size ? Object.fromEntries(Array.from(names, ([font, name]) => [name, font.ref])) : undefined,
    XObject: picture && { Image: picture },
  };
  const [ca, CA] = [comment.opacity, comment.opacity];
  if (comment.kind === 'highlight')
    return form(['/State gs', ...content], { ExtGState: { State: { ca, CA, BM: 'Multiply' } } });
  if (ca >= 1) return form(content, resources);
  // As one group: an arrow's head is no darker where it covers its shaft.
  const Whole = form(content, resources, { Group: { S: 'Transparency' } });
  return form(['/State gs /Whole Do'], { ExtGState: { State: { ca, CA } }, XObject: { Whole } });
}

function drawInside(comment: Annotation, fonts: TextFonts, image: PDFStream | undefined): string[] {
  if (isWritten(comment)) return drawWritten(comment, fonts);
  if (comment.kind !== 'stamp') return [];
  return image ? drawPicture(comment, image) : drawTextStamp(comment, fonts);
}

function drawPicture({ rect, rotation }: Stamp, image: PDFStream) {
  const { matrix, width, height } = localFrame(rect, rotation);
  return [place(matrix), place([width, 0, 0, height, 0, 0]), place(uprightMatrix(image)), '/Image Do'];
}
