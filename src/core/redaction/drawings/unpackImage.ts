import { asFlag, asNumber, asStream, entriesOf, flagAt, numberAt } from '../../pdf/objects';
import type { PDFObject, PDFStream } from '../../pdf/pdflib';
import type { ImageData } from '../../pdf/streams/imageData';
import { readableBytes } from '../../pdf/streams/streamBytes';
import type { PackedImage, Pictures, UnpackedImage } from '../pictures';
import { colorSpaceOf } from './colorSpace';

const sizeOf = ({ dict }: PDFStream) => ({
  width: numberAt(dict, 'Width') ?? 0,
  height: numberAt(dict, 'Height') ?? 0,
});
const colorsOf = ({ dict }: PDFStream) => (flagAt(dict, 'ImageMask') ? 1 : colorSpaceOf(dict)?.colors);

/** Of an image that has no filter left. Throws when it can't be read. */
export function plainSamples(image: PDFStream, data: Uint8Array): UnpackedImage {
  const [size, colors] = [sizeOf(image), colorsOf(image)];
  const bits = flagAt(image.dict, 'ImageMask') ? 1 : (numberAt(image.dict, 'BitsPerComponent') ?? 8);
  if (!(size.width > 0 && size.height > 0 && colors)) throw new Error('an image without a size or colours');
  return { ...size, data, bits, colors };
}

/** Throws for an image that can't be read. */
export async function unpackImage(
  image: PDFStream,
  packed: ImageData,
  pictures?: Pick<Pictures, 'unpack'>,
): Promise<UnpackedImage> {
  const { data, filter, parameters } = packed;
  if (!filter) return plainSamples(image, data);
  if (!pictures) throw new Error(`no way to unpack ${filter}`);
  return pictures.unpack({
    ...sizeOf(image),
    filter: filter as PackedImage['filter'],
    data,
    parameters: Object.fromEntries(entriesOf(parameters).map(([key, value]) => [key, plainValue(value)])),
    colors: colorsOf(image),
  });
}

const plainValue = (value: PDFObject | undefined) => asNumber(value) ?? asFlag(value) ?? readableBytes(asStream(value));
