import { placedLooks } from '../content/annotationDrawings';
import { PageDrawings } from '../content/pageDrawings';
import { carryLayers } from '../layers/settleForPrint';
import { producer } from '../metadata/storedInfo';
import { setEntries } from '../pdf/objects';
import { PDFDocument, type PDFPage, type PDFRef, StandardFonts } from '../pdf/pdflib';
import { contentStream } from '../pdf/streams/deflate';
import { type Face, type PrintedPage, Sheet } from './sheet';

/**
 * A new document with a page for each face. Each page of `source` is in it once, however often it is painted, with its
 * annotations and layers as a print shows them. `complete` is called before that.
 */
export async function writeFaces(
  source: PDFDocument,
  faces: readonly Face[],
  complete: (page: PDFPage) => unknown = () => {},
): Promise<PDFDocument> {
  const out = await PDFDocument.create({ updateMetadata: false });
  out.setProducer(producer());
  const { context } = out;
  const drawings = new PageDrawings(source, out);
  const drawn = new Map<PrintedPage, PDFRef>();
  const F = context.register(
    context.obj({ Type: 'Font', Subtype: 'Type1', BaseFont: StandardFonts.Helvetica, Encoding: 'WinAnsiEncoding' }),
  );

  for (const face of faces) {
    const sheet = new Sheet(face.width, face.height);
    face.draw(sheet);
    const XObject: Record<string, PDFRef> = {};
    for (const [index, page] of sheet.pages.entries()) {
      let drawing = drawn.get(page);
      if (!drawing) {
        await complete(page.page);
        drawing = await drawings.draw(page.page, page.box, placedLooks(page.page));
        drawn.set(page, drawing);
      }
      XObject[`P${index}`] = drawing;
    }
    setEntries(out.addPage([face.width, face.height]).node, {
      Contents: context.register(await contentStream(context, sheet.content)),
      // Print shops refuse fonts that a file names without bringing them.
      Resources: { XObject, ...(sheet.hasText && { Font: { F } }) },
      Rotate: face.rotation,
    });
  }
  carryLayers(source, out, layer => drawings.copyOf(layer));
  return out;
}
