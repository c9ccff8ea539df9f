import { samplesAsBytes } from '../../../grayscale/graySamples';
import { kindOf, paletteOf } from '../../../grayscale/spaces';
import { deleteEntries, numberAt, numbersAt, objectAt, setEntries, setEntry, streamAt } from '../../../pdf/objects';
import { type PDFContext, PDFRawStream, type PDFRef, type PDFStream } from '../../../pdf/pdflib';
import { deflate } from '../../../pdf/streams/deflate';
import { imageData } from '../../../pdf/streams/imageData';
import { predict } from '../../../pictures/embedPixels';
import { registerImage } from '../../../pictures/imageStream';
import { jpegHeader } from '../../../pictures/jpegHeader';
import { unpackImage } from '../../../redaction/drawings/unpackImage';
import type { UnpackedImage } from '../../../redaction/pictures';
import type { PictureTools } from '../pictureTools';

/** What is fainter is not drawn at all. */
const FAINTEST = 10;
const FULL = 245;
/** Of the pixels: more than edges, such as a shadow. */
const SOFT_SHARE = 0.05;
/** An image with so many times fewer pixels than its mask is made as fine as that. */
const COARSE = 4;
const MOST_SAMPLES = 256 * 1024 * 1024;

export interface OpaqueImage {
  image: PDFStream;
  /** Large parts of it were half transparent, and are pale now. */
  isSoft: boolean;
}

/** The image on white, and without what nobody saw of it. Throws when its mask can't be read. */
export async function opaqueImage(image: PDFStream, tools: PictureTools): Promise<OpaqueImage> {
  const { context } = image.dict;
  const softMask = streamAt(image.dict, 'SMask') as PDFStream;
  const [low = 0, high = 1] = (numbersAt(softMask.dict, 'Decode') as number[] | undefined) ?? [];
  if (numberAt(softMask.dict, 'BitsPerComponent') === 1)
    return { image: withMask(image, context.register(asStencil(softMask, low))), isSoft: false };
  const mask = await samplesOf(softMask, tools);
  const alphas = bytesOf(mask);
  if (low !== 0 || high !== 1)
    for (const [at, value] of alphas.entries()) alphas[at] = 255 * low + value * (high - low);

  let [hidden, soft] = [0, 0];
  for (const alpha of alphas) {
    if (alpha < FAINTEST) hidden++;
    else if (alpha < FULL) soft++;
  }
  const isSoft = soft > SOFT_SHARE * alphas.length;
  const drawn = soft ? await onWhite(image, mask, alphas, tools).catch(() => undefined) : undefined;
  const opaque = drawn ?? PDFRawStream.of(image.dict.clone(), image.getContents());
  deleteEntries(opaque.dict, 'SMask', 'SMaskInData');
  // A shadow in its full colour would hide the words in it.
  const least = isSoft && !drawn ? FULL : FAINTEST;
  if (hidden || least === FULL) setEntry(opaque.dict, 'Mask', await stencil(context, mask, alphas, least));
  return { image: opaque, isSoft };
}

function withMask(image: PDFStream, Mask: PDFRef): PDFStream {
  const dict = image.dict.clone();
  deleteEntries(dict, 'SMask', 'SMaskInData');
  setEntries(dict, { Mask });
  return PDFRawStream.of(dict, image.getContents());
}

/** Of black and white: it hides or shows, and can say so in its own data. */
function asStencil(mask: PDFStream, low: number): PDFStream {
  const dict = mask.dict.clone();
  deleteEntries(dict, 'ColorSpace', 'Matte');
  setEntries(dict, { ImageMask: true, Decode: low === 0 ? [1, 0] : [0, 1] });
  return PDFRawStream.of(dict, mask.getContents());
}

/** Hides what is fainter than `least`. */
async function stencil(context: PDFContext, { width, height }: UnpackedImage, alphas: Uint8Array, least: number) {
  const rowBytes = Math.ceil(width / 8);
  const bits = new Uint8Array(rowBytes * height);
  for (let pixel = 0; pixel < width * height; pixel++) {
    if ((alphas[pixel] as number) >= least) continue;
    const [row, column] = [Math.floor(pixel / width), pixel % width];
    const at = row * rowBytes + (column >> 3);
    bits[at] = (bits[at] as number) | (0x80 >> (column & 7));
  }
  return registerImage(context, { width, height }, await deflate(bits), {
    ImageMask: true,
    BitsPerComponent: 1,
    Filter: 'FlateDecode',
  });
}

/** Nothing for inks of their own, whose pale parts would keep their full colour. */
async function onWhite(
  image: PDFStream,
  mask: UnpackedImage,
  alphas: Uint8Array,
  tools: PictureTools,
): Promise<PDFStream | undefined> {
  const given = objectAt(image.dict, 'ColorSpace');
  const palette = paletteOf(given);
  const space = palette?.base ?? given;
  const kind = kindOf(space);
  if (!space || kind === 'other' || kind === 'lab' || numbersAt(image.dict, 'Decode')) return undefined;
  const samples = await samplesOf(image, tools);
  const values = palette ? samplesAsBytes(samples) : bytesOf(samples);
  const colors = palette?.colors ?? samples.colors;
  // Of many shadows only the mask has the shape: the image is one black pixel.
  const isCoarse = COARSE * samples.width * samples.height < mask.width * mask.height;
  const { width, height } = isCoarse ? mask : samples;
  const pixels = new Uint8Array(width * height * colors);
  const paper = kind === 'cmyk' ? 0 : 255;
  const matte = numbersAt(streamAt(image.dict, 'SMask')?.dict, 'Matte') as number[] | undefined;
  for (let y = 0, at = 0; y < height; y++) {
    const row = Math.floor((y * samples.height) / height) * samples.width;
    const maskRow = Math.floor((y * mask.height) / height) * mask.width;
    for (let x = 0; x < width; x++) {
      const pixel = row + Math.floor((x * samples.width) / width);
      const alpha = (alphas[maskRow + Math.floor((x * mask.width) / width)] as number) / 255;
      for (let color = 0; color < colors; color++, at++) {
        const value = (
          palette ? palette.data[(values[pixel] as number) * colors + color] : values[pixel * colors + color]
        ) as number;
        // With a matte, the colours are mixed with it already.
        pixels[at] = matte
          ? value + (1 - alpha) * (paper - 255 * (matte[color] ?? 0))
          : alpha * value + (1 - alpha) * paper;
      }
    }
  }
  predict(pixels, width * colors, colors);
  const dict = image.dict.clone();
  deleteEntries(dict, 'Length', 'DecodeParms', 'DL', 'F', 'FFilter', 'FDecodeParms');
  const DecodeParms = { Predictor: 2, Colors: colors, Columns: width };
  setEntries(dict, {
    Width: width,
    Height: height,
    ColorSpace: space,
    BitsPerComponent: 8,
    Filter: 'FlateDecode',
    DecodeParms,
  });
  return PDFRawStream.of(dict, await deflate(pixels));
}

async function samplesOf(image: PDFStream, { pictures }: PictureTools): Promise<UnpackedImage> {
  const { data, filter, parameters } = imageData(image);
  if (filter !== 'DCTDecode') return unpackImage(image, { data, ...(filter && { filter }), parameters }, pictures);
  const header = jpegHeader(data);
  if (!header || header.width * header.height * header.colors > MOST_SAMPLES)
    throw new Error('a JPEG that can’t be read');
  const { width, height, colors } = header;
  const { unpackJpeg } = await import('../../../pictures/engineDecoders');
  return { width, height, colors, bits: 8, data: unpackJpeg(data, header, numberAt(parameters, 'ColorTransform')) };
}

/** From 0 to 255, whatever their depth. */
function bytesOf(samples: UnpackedImage): Uint8Array<ArrayBuffer> {
  const highest = 2 ** Math.min(samples.bits, 8) - 1;
  return new Uint8Array(samplesAsBytes(samples)).map(value => (255 * value) / highest);
}
