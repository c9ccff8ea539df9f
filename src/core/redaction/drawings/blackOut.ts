import type { Size } from '../../geometry/geometry';
import {
  asName,
  entryAt,
  flagAt,
  listAt,
  numberAt,
  numbersAt,
  objectAt,
  setEntries,
  streamAt,
} from '../../pdf/objects';
import type { PDFStream } from '../../pdf/pdflib';
import { imageData } from '../../pdf/streams/imageData';
import type { Pictures } from '../pictures';
import { blackenSamples, type Shape } from './blackenSamples';
import { colorSpaceOf } from './colorSpace';
import { groundSamples } from './ground';
import { blackenJpeg } from './jpeg/blackenJpeg';
import { unpackImage } from './unpackImage';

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

/** What must not be seen of an image. */
export interface HiddenParts {
  shapesIn(size: Size): readonly Shape[];
  /** They become like the paper around them, in its masks too, and not black. */
  isGround?: boolean;
}

/**
 * A copy of an image with black shapes, where its masks let everything through. Elsewhere it loses nothing. Throws when
 * the image can't be read.
 */
export async function blackOut(
  image: PDFStream,
  hidden: HiddenParts,
  pictures?: Pick<Pictures, 'unpack'>,
): Promise<PDFStream> {
  const { dict } = image;
  if (numberAt(dict, 'SMaskInData')) throw new Error('an image that holds its own mask');
  const copy = await withoutMasks(image, hidden, pictures);
  for (const key of ['SMask', 'Mask']) {
    const mask = streamAt(dict, key);
    const opened = mask && (await withoutMasks(mask, hidden, pictures, key === 'SMask'));
    if (opened) setEntries(opened.dict, { Matte: entryAt(mask.dict, 'Matte') });
    setEntries(copy.dict, { [key]: opened ? dict.context.register(opened) : entryAt(dict, key) });
  }
  return copy;
}

async function withoutMasks(
  image: PDFStream,
  { shapesIn, isGround }: HiddenParts,
  pictures?: Pick<Pictures, 'unpack'>,
  isSoftMask = false,
) {
  const { dict } = image;
  const { context } = dict;
  const isStencil = flagAt(dict, 'ImageMask') === true;
  const isInverted = (numbersAt(dict, 'Decode')?.[0] ?? 0) > 0;
  const isHigh = isSoftMask || (!isStencil && colorSpaceOf(dict)?.isInk === true);
  const bit = isHigh === isInverted ? 0 : 1;
  const kept = Object.fromEntries(KEPT.map(key => [key, entryAt(dict, key)]));

  const packed = imageData(image);
  if (packed.filter === 'DCTDecode') {
    const data = blackenJpeg(
      packed.data,
      shapesIn,
      isGround ? 'ground' : bit,
      numberAt(packed.parameters, 'ColorTransform'),
    );
    const copy = context.stream(data, { Type: 'XObject', Subtype: 'Image' });
    setEntries(copy.dict, { ...kept, Filter: 'DCTDecode', DecodeParms: packed.parameters });
    return copy;
  }

  const { data, bits, colors, ...size } = await unpackImage(image, packed, pictures);
  const rowBytes = Math.ceil((size.width * bits * colors) / 8);
  // What follows the last row is never shown.
  const samples = data.slice(0, rowBytes * size.height);
  if (isGround) {
    const hasPalette = asName(listAt(dict, 'ColorSpace')?.[0]) === 'Indexed';
    for (const shape of shapesIn(size)) groundSamples({ ...size, data: samples, bits, colors }, shape, hasPalette);
  } else blackenSamples(samples, size, bits * colors, shapesIn(size), bit);

  // Photographs take a third of the room as differences from row to row.
  const isPhotograph = bits === 8 && (packed.filter !== undefined || packed.isPredicted);
  const copy = context.flateStream(isPhotograph ? rowDifferences(samples, rowBytes) : samples, {
    Type: 'XObject',
    Subtype: 'Image',
  });
  const DecodeParms = { Predictor: 12, Columns: size.width, Colors: colors, BitsPerComponent: bits };
  setEntries(copy.dict, { ...kept, Width: size.width, Height: size.height, BitsPerComponent: bits });
  if (isPhotograph) setEntries(copy.dict, { DecodeParms });
  if (!isStencil && !objectAt(dict, 'ColorSpace')) setEntries(copy.dict, { ColorSpace: SPACES[colors] });
  return copy;
}

/** As `undoPredictor` reads them. */
function rowDifferences(samples: Uint8Array, rowBytes: number): Uint8Array {
  const rows = new Uint8Array(samples.length + Math.ceil(samples.length / rowBytes));
  let to = 0;
  for (let at = 0; at < samples.length; at++) {
    if (at % rowBytes === 0) rows[to++] = 2;
    rows[to++] = (samples[at] as number) - (samples[at - rowBytes] ?? 0);
  }
  return rows;
}
