import { inflate, type Rect } from '../document/geometry';
import { localFrame } from '../document/viewGeometry';
import type { PDFDocument, PDFFont, PDFObject, PDFRef, PDFStream } from '../pdf/pdflib';
import { uprightMatrix } from '../pictures/embedPicture';
import type { FontsFor } from '../systemFonts/fontsFor';
import type { Annotation, Stamp } from './annotation';
import { annotationBounds } from './bounds';
import { place } from './contentPaths';
import { drawShape } from './drawShape';
import { drawTextStamp, drawWritten, type TextFonts } from './drawText';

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
  const fonts = new Map<PDFFont, string>();
  function nameOf(font: PDFFont) {
    const name = fonts.get(font) ?? `F${fonts.size + 1}`;
    fonts.set(font, name);
    return name;
  }
  const content = [...drawShape(comment), ...drawInside(comment, { fontsFor, nameOf }, picture && image(picture))];
  const drawn = {
    Font: Object.fromEntries(Array.from(fonts, ([font, name]) => [name, font.ref])),
    XObject: picture ? { Image: picture } : {},
  };

  const form = (content: readonly string[], resources: object, entries = {}) =>
    context.register(
      context.flateStream(content.join('\n'), {
        Type: 'XObject',
        Subtype: 'Form',
        BBox: [...appearanceRect(comment)],
        Resources: context.obj(resources as Record<string, PDFObject>),
        ...entries,
      }),
    );
  const { opacity } = comment;
  const [ca, CA] = [opacity, opacity];
  if (comment.kind === 'highlight')
    return form(['/State gs', ...content], { ExtGState: { State: { ca, CA, BM: 'Multiply' } } });
  if (opacity >= 1) return form(content, drawn);
  // As one group: an arrow's head is no darker where it covers its shaft.
  const Whole = form(content, drawn, { Group: { S: 'Transparency' } });
  return form(['/State gs /Whole Do'], { ExtGState: { State: { ca, CA } }, XObject: { Whole } });

  function image(ref: PDFRef) {
    return context.lookup(ref) as PDFStream;
  }
}

function drawInside(comment: Annotation, fonts: TextFonts, image: PDFStream | undefined): string[] {
  if (comment.kind === 'freetext' || comment.kind === 'callout') return drawWritten(comment, fonts);
  if (comment.kind !== 'stamp') return [];
  return image ? drawPicture(comment, image) : drawTextStamp(comment, fonts);
}

function drawPicture({ rect, rotation }: Stamp, image: PDFStream) {
  const { matrix, width, height } = localFrame(rect, rotation);
  return [place(matrix), place([width, 0, 0, height, 0, 0]), place(uprightMatrix(image)), '/Image Do'];
}
