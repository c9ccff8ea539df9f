import type { Matrix, Rect, Size } from '../../geometry/geometry';
import { entryAt, flagAt, numberAt, numbersAt, objectAt, setEntries, streamAt } from '../../pdf/objects';
import type { PDFStream } from '../../pdf/pdflib';
import type { Pictures } from '../pictures';
import { blackenSamples } from './blackenSamples';
import { colorSpaceOf } from './colorSpace';
import { blackenJpeg } from './jpeg/blackenJpeg';
import { imageData, unpackImage } from './unpackImage';
import { zoneInImage } from './zoneInImage';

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

/** Where an image is drawn, and what must not be seen of it there. */
export interface ImagePlace {
  ctm: Matrix;
  zones: readonly Rect[];
}

/**
 * A copy of an image with black zones, where its masks let everything through. Elsewhere it loses nothing. Throws when
 * the image can't be read.
 */
export async function blackOut(image: PDFStream, place: ImagePlace, pictures?: Pictures): Promise<PDFStream> {
  const { dict } = image;
  if (numberAt(dict, 'SMaskInData')) throw new Error('an image that holds its own mask');
  const copy = await withoutMasks(image, place, pictures);
  for (const key of ['SMask', 'Mask']) {
    const mask = streamAt(dict, key);
    const opened = mask && (await withoutMasks(mask, place, pictures, key === 'SMask'));
    if (opened) setEntries(opened.dict, { Matte: entryAt(mask.dict, 'Matte') });
    setEntries(copy.dict, { [key]: opened ? dict.context.register(opened) : entryAt(dict, key) });
  }
  return copy;
}

async function withoutMasks(image: PDFStream, { ctm, zones }: ImagePlace, pictures?: Pictures, isSoftMask = false) {
  const { dict } = image;
  const { context } = dict;
  const isStencil = flagAt(dict, 'ImageMask') === true;
  const isInverted = (numbersAt(dict, 'Decode')?.[0] ?? 0) > 0;
  const isHigh = isSoftMask || (!isStencil && colorSpaceOf(dict)?.isInk === true);
  const bit = isHigh === isInverted ? 0 : 1;
  const shapesIn = (size: Size) => zones.flatMap(zone => zoneInImage(zone, ctm, size));
  const kept = Object.fromEntries(KEPT.map(key => [key, entryAt(dict, key)]));

  const packed = imageData(image);
  if (packed.filter === 'DCTDecode') {
    const data = blackenJpeg(packed.data, shapesIn, bit, numberAt(packed.parameters, 'ColorTransform'));
    const copy = context.stream(data, { Type: 'XObject', Subtype: 'Image' });
    setEntries(copy.dict, { ...kept, Filter: 'DCTDecode', DecodeParms: packed.parameters });
    return copy;
  }

  const { data, bits, colors, ...size } = await unpackImage(image, packed, pictures);
  const rowBytes = Math.ceil((size.width * bits * colors) / 8);
  // What follows the last row is never shown.
  const samples = data.slice(0, rowBytes * size.height);
  blackenSamples(samples, size, bits * colors, shapesIn(size), bit);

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
