import { allDicts, refsFrom } from '../pdf/cleanup';
import { asRef, asStream, dictAt, dictOf, entryAt, nameAt } from '../pdf/objects';
import { type PDFDocument, type PDFObject, PDFRawStream, type PDFRef } from '../pdf/pdflib';

/** Entries that say where a picture belongs, not what it shows. */
const KEPT = ['OC', 'Metadata', 'StructParent', 'ID'];

/** A single pixel: of light grey, or of a stencil through which nothing is painted. */
const PIXELS = {
  placeholders: { data: 217, entries: { ColorSpace: 'DeviceGray', BitsPerComponent: 8 } },
  remove: { data: 128, entries: { ImageMask: true, BitsPerComponent: 1, Decode: [0, 1] } },
};

/** Puts a single pixel in the place of each picture, and says of how many. Pictures within page content stay. */
export function stripImages(doc: PDFDocument, mode: 'placeholders' | 'remove'): number {
  const { context } = doc;
  const images = context
    .enumerateIndirectObjects()
    .filter(([, object]) => nameAt(asStream(object)?.dict, 'Subtype') === 'Image');
  const staying = shapes(doc);
  for (const [, image] of images)
    for (const key of ['SMask', 'Mask']) {
      const mask = asRef(entryAt(asStream(image)?.dict, key));
      if (mask) staying.add(mask);
    }

  const { data, entries } = PIXELS[mode];
  const replaced = images.filter(([ref]) => !staying.has(ref));
  for (const [ref, image] of replaced) {
    const kept = KEPT.map(key => [key, entryAt(asStream(image)?.dict, key)] as const);
    const dict = context.obj({
      Type: 'XObject',
      Subtype: 'Image',
      Width: 1,
      Height: 1,
      ...entries,
      ...Object.fromEntries(kept),
    });
    context.assign(ref, PDFRawStream.of(dict, Uint8Array.of(data)));
  }
  return replaced.length;
}

/** What the letters of bitmap fonts are drawn with, and what text or drawings are seen through. */
function shapes(doc: PDFDocument): Set<PDFRef> {
  const drawn = allDicts(doc).flatMap((dict): (PDFObject | undefined)[] => {
    if (nameAt(dict, 'Subtype') === 'Type3') return [entryAt(dict, 'CharProcs'), entryAt(dict, 'Resources')];
    return [entryAt(dictAt(dict, 'SMask'), 'G')];
  });
  // Structure and comments would lead to all pages.
  return refsFrom(doc.context, drawn, object =>
    /^(Pages?|StructElem|Annot)$/.test(nameAt(dictOf(object), 'Type') ?? ''),
  );
}
