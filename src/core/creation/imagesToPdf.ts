import { place } from '../content/writeContent';
import { fitInto, type Matrix, type Size } from '../geometry/geometry';
import { PAGE_FORMAT_SIZES } from '../geometry/pageFormats';
import { setEntries } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { savedParts } from '../pdf/savePdf';
import { contentStream } from '../pdf/streams/deflate';
import { pixelsPerInch } from '../pictures/pixelsPerInch';
import { embedPrepared } from './embedPrepared';
import { newDocument } from './newDocument';
import type { PreparedImage } from './preparedImage';

const SHEETS = { a4: PAGE_FORMAT_SIZES.A4, letter: PAGE_FORMAT_SIZES.Letter };

/** "image": a page as large as its picture; "scan": as large as the paper was, where the picture tells it. */
export type ImageSheet = keyof typeof SHEETS | 'image' | 'scan';

/** For pages as large as their picture. */
const PIXELS_PER_INCH = 150;

/** A picture whose shape is so near to that of the sheet is one of a whole sheet, and keeps its size. */
const SAME_SHAPE = 0.01;

/**
 * A page for each picture. The next one is asked for when the last is in the document. `margin` is the least distance to
 * the edges of a sheet, in points. The file comes in parts, which share the data that stays as it is.
 */
export async function imagesToPdf(
  images: Iterable<PreparedImage> | AsyncIterable<PreparedImage>,
  sheet: ImageSheet = 'a4',
  margin = 28,
): Promise<Uint8Array[]> {
  const out = await newDocument();
  for await (const image of images) await addPicturePage(out, image, sheet, margin);
  return savedParts(out);
}

async function addPicturePage(out: PDFDocument, image: PreparedImage, sheet: ImageSheet, margin: number) {
  const { ref, upright, width, height, pixelHeight } = await embedPrepared(out.context, image);
  const stored = { width, height: height * pixelHeight };
  const seen = upright[0] ? stored : { width: stored.height, height: stored.width };
  const resolution = (sheet === 'scan' && pixelsPerInch(image.bytes)) || PIXELS_PER_INCH;
  const { page, box } = placeOnSheet(seen, sheet, margin, resolution);
  setEntries(out.addPage([page.width, page.height]).node, {
    Contents: out.context.register(
      await contentStream(out.context, ['q', place(box), place(upright), '/Image Do', 'Q']),
    ),
    Resources: { XObject: { Image: ref } },
  });
}

/** The sheet lies on its side for a picture that does. `box` leads to it from the unit square. */
function placeOnSheet(
  { width, height }: Size,
  sheet: ImageSheet,
  margin: number,
  resolution: number,
): { page: Size; box: Matrix } {
  if (sheet === 'image' || sheet === 'scan') {
    const page = { width: (width * 72) / resolution, height: (height * 72) / resolution };
    return { page, box: [page.width, 0, 0, page.height, 0, 0] };
  }
  const [shorter, longer] = SHEETS[sheet];
  const page = width > height ? { width: longer, height: shorter } : { width: shorter, height: longer };
  const isWholeSheet = Math.abs(((width / height) * page.height) / page.width - 1) < SAME_SHAPE;
  const edge = isWholeSheet ? 0 : margin;
  const drawn = fitInto(width, height, page.width - 2 * edge, page.height - 2 * edge);
  const corner = [(page.width - drawn.width) / 2, (page.height - drawn.height) / 2] as const;
  return { page, box: [drawn.width, 0, 0, drawn.height, ...corner] };
}
