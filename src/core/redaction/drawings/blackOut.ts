import { entryAt, flagAt, numbersAt, objectAt, setEntries, streamAt } from '../../pdf/objects';
import type { PDFStream } from '../../pdf/pdflib';
import type { Pictures } from '../pictures';
import { blackenSamples, type Shape } from './blackenSamples';
import { colorSpaceOf } from './colorSpace';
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
  const { data, bits, colors, ...size } = await unpackImage(image, imageData(image), pictures);
  const isStencil = flagAt(dict, 'ImageMask') === true;
  const isInverted = (numbersAt(dict, 'Decode')?.[0] ?? 0) > 0;
  const isHigh = isSoftMask || (!isStencil && colorSpaceOf(dict)?.isInk === true);
  const samples = data.slice();
  blackenSamples(samples, size, bits * colors, shapes, isHigh === isInverted ? 0 : 1);

  const copy = dict.context.flateStream(samples, { Type: 'XObject', Subtype: 'Image' });
  setEntries(copy.dict, Object.fromEntries(KEPT.map(key => [key, entryAt(dict, key)])));
  setEntries(copy.dict, { Width: size.width, Height: size.height, BitsPerComponent: bits });
  if (!isStencil && !objectAt(dict, 'ColorSpace')) setEntries(copy.dict, { ColorSpace: SPACES[colors] });
  return copy;
}
