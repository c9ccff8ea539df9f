import type { Matrix, Size } from '../geometry/geometry';
import { jpxSize } from '../images/jpeg2000/jpxSize';
import type { PDFContext, PDFRef } from '../pdf/pdflib';
import { embedPicture } from '../pictures/embedPicture';
import { embedPixels, embedSamples } from '../pictures/embedPixels';
import { embedPng } from '../pictures/embedPng';
import { registerImage } from '../pictures/imageStream';
import { jpegHeader, uprightBy } from '../pictures/jpegHeader';
import type { PreparedImage } from './preparedImage';

/** Its size is in pixels, as they are stored. */
interface Embedded extends Size {
  ref: PDFRef;
  /** From the unit square of the picture as it is stored to that of the picture as it is meant. */
  upright?: Matrix;
  /** Of a pixel, beside its width. */
  pixelHeight?: number;
}

/** The picture as an image of the document. What is compressed stays as it is where a PDF can hold it. */
export async function embedPrepared(context: PDFContext, image: PreparedImage): Promise<Required<Embedded>> {
  const { upright = uprightBy(image.orientation), pixelHeight = 1, ...embedded } = await embed(context, image);
  return { ...embedded, upright, pixelHeight: image.pixelHeight ?? pixelHeight };
}

async function embed(context: PDFContext, image: PreparedImage): Promise<Embedded> {
  if ('width' in image) return { width: image.width, height: image.height, ref: await embedData(context, image) };
  const { format, bytes } = image;
  if (format === 'png') return embedPng(context, bytes);
  if (format === 'jpg') return { ref: await embedPicture(context, bytes), width: 0, height: 0, ...jpegHeader(bytes) };
  const size = jpxSize(bytes);
  // The data tells its colours itself.
  return { ...size, ref: registerImage(context, size, bytes, { Filter: 'JPXDecode' }) };
}

function embedData(context: PDFContext, image: Extract<PreparedImage, Size>): PDFRef | Promise<PDFRef> {
  const { width, height, bytes } = image;
  if (image.format === 'jpg') return embedPicture(context, bytes);
  if (image.format === 'rgba') return embedPixels(context, { width, height, pixels: image.bytes });
  if (image.format === 'gray') return embedSamples(context, { ...image, bytes: new Uint8Array(bytes), colors: 1 });
  return registerImage(context, image, bytes, {
    ColorSpace: 'DeviceGray',
    BitsPerComponent: 1,
    Filter: 'CCITTFaxDecode',
    DecodeParms: { ...image.parameters, Columns: width, Rows: height },
  });
}
