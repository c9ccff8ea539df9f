import { entryAt, flagAt, numberAt, numbersAt, objectAt, setEntries, streamAt } from '../../pdf/objects';
import type { PDFStream } from '../../pdf/pdflib';
import type { Pictures } from '../pictures';
import { blackenSamples, type Shape } from './blackenSamples';
import { colorSpaceOf } from './colorSpace';
import { blackenJpeg } from './jpeg/blackenJpeg';
import { imageData, unpackImage } from './unpackImage';

/** What is copied. Other entries may show the image once more, or tell whose it is. */
const KEPT = [
  'Width',
  'Height',
  'ColorSpace',
  'BitsPerComponent',
  'Decode',
  'ImageMask',
  'Intent',
  'Interpolate',
  'OC',
];

const SPACES: Readonly<Record<number, string>> = { 1: 'DeviceGray', 3: 'DeviceRGB', 4: 'DeviceCMYK' };

/**
 * A copy of an image with black shapes, where its masks let everything through. Elsewhere it loses nothing. Throws when
 * the image can't be read.
 */
export async function blackOut(image: PDFStream, shapes: readonly Shape[], pictures?: Pictures): Promise<PDFStream> {
  const { dict } = image;
  if (numberAt(dict, 'SMaskInData')) throw new Error('an image that holds its own mask');
  const copy = await withoutMasks(image, shapes, pictures);
  for (const key of ['SMask', 'Mask']) {
    const mask = streamAt(dict, key);
    const opened = mask && (await withoutMasks(mask, shapes, pictures, key === 'SMask'));
    if (opened) setEntries(opened.dict, { Matte: entryAt(mask.dict, 'Matte') });
    setEntries(copy.dict, { [key]: opened ? dict.context.register(opened) : entryAt(dict, key) });
  }
  return copy;
}

async function withoutMasks(image: PDFStream, shapes: readonly Shape[], pictures?: Pictures, isSoftMask = false) {
  const { dict } = image;
  const { context } = dict;
  const isStencil = flagAt(dict, 'ImageMask') === true;
  const isInverted = (numbersAt(dict, 'Decode')?.[0] ?? 0) > 0;
  const isHigh = isSoftMask || (!isStencil && colorSpaceOf(dict)?.isInk === true);
  const bit = isHigh === isInverted ? 0 : 1;
  const kept = Object.fromEntries(KEPT.map(key => [key, entryAt(dict, key)]));

  const packed = imageData(image);
  if (packed.filter === 'DCTDecode') {
    const data = blackenJpeg(packed.data, shapes, bit, numberAt(packed.parameters, 'ColorTransform'));
    const copy = context.stream(data, { Type: 'XObject', Subtype: 'Image' });
    setEntries(copy.dict, { ...kept, Filter: 'DCTDecode', DecodeParms: packed.parameters });
    return copy;
  }

  const { data, bits, colors, ...size } = await unpackImage(image, packed, pictures);
  // What follows the last row is never shown.
  const samples = data.slice(0, Math.ceil((size.width * bits * colors) / 8) * size.height);
  blackenSamples(samples, size, bits * colors, shapes, bit);
  const copy = context.flateStream(samples, { Type: 'XObject', Subtype: 'Image' });
  setEntries(copy.dict, { ...kept, Width: size.width, Height: size.height, BitsPerComponent: bits });
  if (!isStencil && !objectAt(dict, 'ColorSpace')) setEntries(copy.dict, { ColorSpace: SPACES[colors] });
  return copy;
}
