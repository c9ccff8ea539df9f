import { deleteEntries, entryAt, setEntry } from '../pdf/objects';
import { type PDFDocument, PDFRawStream } from '../pdf/pdflib';
import type { Thumbnail } from './thumbnail';

const pagesWithOne = (doc: PDFDocument) => doc.getPages().filter(({ node }) => entryAt(node, 'Thumb'));

export const countThumbnails = (doc: PDFDocument) => pagesWithOne(doc).length;

/** Says how many there were. */
export function removeThumbnails(doc: PDFDocument): number {
  const pages = pagesWithOne(doc);
  for (const { node } of pages) deleteEntries(node, 'Thumb');
  return pages.length;
}

/** In the order of the pages. One without a picture keeps what it has. */
export function embedThumbnails(doc: PDFDocument, images: readonly (Thumbnail | undefined)[]): number {
  let count = 0;
  for (const [index, { node }] of doc.getPages().entries()) {
    const image = images[index];
    if (!image) continue;
    const dict = doc.context.obj({
      Width: image.width,
      Height: image.height,
      ColorSpace: 'DeviceRGB',
      BitsPerComponent: 8,
      Filter: 'DCTDecode',
    });
    setEntry(node, 'Thumb', doc.context.register(PDFRawStream.of(dict, image.jpeg)));
    count++;
  }
  return count;
}
