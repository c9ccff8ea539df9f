/// <reference path="./imageDecoders.d.ts" />
// Image decoders of the rendering engine by themselves, for a worker or a thread that has no engine: to be loaded at their
// first use.
import {
  Jbig2Image,
  JpegImage,
  JpxImage,
  setVerbosityLevel,
} from 'pdfjs-dist/legacy/image_decoders/pdf.image_decoders.min.mjs';
import type { Size } from '../geometry/geometry';
import type { PackedImage, UnpackedImage } from '../redaction/pictures';

setVerbosityLevel(0);

/** To be called first. It holds for both. */
export const setDecoders = (options: Omit<Parameters<typeof Jbig2Image.setOptions>[0], 'useWasm'>) =>
  Jbig2Image.setOptions({ useWasm: true, ...options });

/** How many samples make a pixel of a JPEG 2000 file. */
export const jpxComponents = (data: Uint8Array) => JpxImage.parseImageProperties(data).componentsCount;

const MOST_SAMPLES = 256 * 1024 * 1024;

export async function unpackImage(image: PackedImage): Promise<UnpackedImage> {
  const unpacked = await (image.filter === 'JPXDecode' ? unpackJpeg2000(image) : unpackBits(image));
  const { buffer, byteOffset, length } = unpacked.data;
  // The engine's arrays are of another kind, which the PDF object library doesn't know.
  return { ...unpacked, data: new Uint8Array(buffer, byteOffset, length) };
}

async function unpackJpeg2000({ data, colors }: PackedImage) {
  const { width, height, componentsCount } = JpxImage.parseImageProperties(data);
  // Of more, the last may tell how opaque a pixel is.
  if (!colors && componentsCount !== 1 && componentsCount !== 3) throw new Error('colours that nothing tells');
  const numComponents = colors ?? componentsCount;
  if (width * height * numComponents > MOST_SAMPLES) throw new Error('an image that takes too much memory');
  const options = { numComponents, isIndexedColormap: numComponents === 1 };
  return { width, height, bits: 8, colors: numComponents, data: await JpxImage.instance.decode(data, options) };
}

async function unpackBits({ filter, data, width, height, parameters }: PackedImage) {
  const { JBIG2Globals, K, EndOfLine, EncodedByteAlign, BlackIs1, Columns, Rows } = parameters;
  const fax = {
    K: Number(K ?? 0),
    EndOfLine: EndOfLine === true,
    EncodedByteAlign: EncodedByteAlign === true,
    BlackIs1: BlackIs1 === true,
    Columns: Number(Columns ?? 1728),
    Rows: Number(Rows ?? 0),
  };
  const globals = JBIG2Globals instanceof Uint8Array ? JBIG2Globals : null;
  const decode = () =>
    Jbig2Image.instance.decode(data, width, height, globals, filter === 'JBIG2Decode' ? undefined : fax);
  return { width, height, bits: 1, colors: 1, data: await decode() };
}

/** 8-bit samples, pixel by pixel. Throws for a damaged file. `transform` is what the PDF says of the colours. */
export function unpackJpeg(bytes: Uint8Array, { width, height }: Size, transform?: number): Uint8Array {
  const image = new JpegImage({ colorTransform: transform });
  image.parse(bytes);
  // Or it would invert the inks, which some programs store inverted outside PDFs.
  return new Uint8Array(image.getData({ width, height, isSourcePDF: true }).buffer);
}
