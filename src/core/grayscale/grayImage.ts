import {
  deleteEntries,
  flagAt,
  type LiteralDict,
  numberAt,
  numbersAt,
  objectAt,
  setEntries,
  setEntry,
  streamAt,
} from '../pdf/objects';
import { PDFArray, PDFRawStream, type PDFStream } from '../pdf/pdflib';
import { deflate } from '../pdf/streams/deflate';
import { imageData } from '../pdf/streams/imageData';
import { predict } from '../pictures/embedPixels';
import type { ImageCodec } from '../pictures/imageCodec';
import { registerImage } from '../pictures/imageStream';
import { jpegHeader } from '../pictures/jpegHeader';
import { unpackImage } from '../redaction/drawings/unpackImage';
import type { Pictures, UnpackedImage } from '../redaction/pictures';
import { brightnessOf } from './brightnessOf';
import { graySamples, samplesAsBytes } from './graySamples';
import { type Colors, grayOf, LIGHT } from './light';
import { hasColors, isColors, kindByCount, kindOf } from './spaces';

const JPEG_QUALITY = 0.9;
const MOST_SAMPLES = 256 * 1024 * 1024;

/**
 * The image without its colours; nothing when it has none. Throws when they can't be taken out. What else the file says of
 * it stays, such as its layer and its masks.
 */
export async function grayImage(
  image: PDFStream,
  codec: ImageCodec,
  unpack?: Pictures['unpack'],
): Promise<PDFStream | undefined> {
  const { dict } = image;
  if (flagAt(dict, 'ImageMask')) return undefined;
  const space = objectAt(dict, 'ColorSpace');
  const told = kindOf(space);
  if (space && !isColors(told)) {
    if (hasColors(space)) throw new Error('an image with inks of its own');
    return undefined;
  }
  if (numberAt(dict, 'SMaskInData')) throw new Error('an image that holds its own mask');

  const { data, filter, parameters, isPredicted } = imageData(image);
  const transform = numberAt(parameters, 'ColorTransform');
  const decode = numbersAt(dict, 'Decode') as number[] | undefined;
  const isPlain = !decode || decode.every((value, index) => value === index % 2);
  const key = objectAt(dict, 'Mask') instanceof PDFArray ? (numbersAt(dict, 'Mask') as number[]) : undefined;
  if (filter === 'DCTDecode' && told === 'rgb' && isPlain && !key) {
    const light = await (codec.brightnessOf ?? brightnessOf)(data, transform);
    if (light) return replaced(image, told, light, { Filter: 'DCTDecode' });
  }

  const samples =
    filter === 'DCTDecode'
      ? await unpackedJpeg(data, transform)
      : await unpackImage(image, { data, filter, parameters }, unpack && { unpack });
  const colors = space ? told : kindByCount(samples.colors);
  if (!isColors(colors)) return undefined;
  if (LIGHT[colors].count !== samples.colors) throw new Error('an image with other colours than it tells');

  const gray = graySamples(samples, colors, isPlain ? undefined : decode);
  const { width, height } = samples;
  const Mask = key && { Mask: await stencil(image, samples, key) };
  if (filter) {
    const jpeg = await codec.encodeJpeg({ width, height, pixels: opaque(gray) }, JPEG_QUALITY, 1);
    return replaced(image, colors, jpeg, { Filter: 'DCTDecode', ...Mask });
  }
  // Photographs are smaller as differences, and drawings are not.
  if (isPredicted) predict(gray, width, 1);
  const DecodeParms = isPredicted ? { Predictor: 2, Columns: width } : undefined;
  return replaced(image, colors, await deflate(gray), { Filter: 'FlateDecode', DecodeParms, ...Mask });
}

async function unpackedJpeg(data: Uint8Array, transform?: number): Promise<UnpackedImage> {
  const header = jpegHeader(data);
  if (!header || header.width * header.height * header.colors > MOST_SAMPLES)
    throw new Error('a JPEG that can’t be read');
  const { width, height, colors } = header;
  const { unpackJpeg } = await import('../pictures/engineDecoders');
  return { width, height, colors, bits: 8, data: unpackJpeg(data, header, transform) };
}

function opaque(gray: Uint8Array) {
  const pixels = new Uint8Array(4 * gray.length);
  for (let pixel = 0, at = 0; pixel < gray.length; pixel++) {
    pixels[at++] = pixels[at++] = pixels[at++] = gray[pixel] as number;
    pixels[at++] = 255;
  }
  return pixels;
}

/** In place of a range of colours that are not shown, which several greys may share with others. */
async function stencil({ dict }: PDFStream, samples: UnpackedImage, key: readonly number[]) {
  const { width, height, colors, bits } = samples;
  if (bits > 8) throw new Error('a range of colours in 16 bits');
  const values = samplesAsBytes(samples);
  const rowBytes = Math.ceil(width / 8);
  const hidden = new Uint8Array(rowBytes * height);
  for (let pixel = 0, at = 0; pixel < width * height; pixel++, at += colors) {
    let isHidden = true;
    for (let color = 0; color < colors; color++) {
      const value = values[at + color] as number;
      if (value < (key[2 * color] as number) || value > (key[2 * color + 1] as number)) isHidden = false;
    }
    const byte = Math.floor(pixel / width) * rowBytes + ((pixel % width) >> 3);
    if (isHidden) hidden[byte] = (hidden[byte] as number) | (0x80 >> ((pixel % width) & 7));
  }
  const entries = { ImageMask: true, BitsPerComponent: 1, Filter: 'FlateDecode' };
  return registerImage(dict.context, samples, await deflate(hidden), entries);
}

function replaced(image: PDFStream, colors: Colors, data: Uint8Array, entries: LiteralDict): PDFStream {
  const dict = image.dict.clone();
  deleteEntries(dict, 'Length', 'DecodeParms', 'Decode', 'DL', 'F', 'FFilter', 'FDecodeParms', 'PieceInfo');
  setEntries(dict, { ColorSpace: 'DeviceGray', BitsPerComponent: 8, ...entries });
  const mask = streamAt(dict, 'SMask')?.dict;
  const matte = numbersAt(mask, 'Matte') as number[] | undefined;
  // The colour that was mixed in.
  if (mask && matte?.length === LIGHT[colors].count) setEntry(mask, 'Matte', [grayOf(colors, matte)]);
  return PDFRawStream.of(dict, data);
}
