// Colour spaces (ISO 32000-1, 8.6), as far as grey asks about them.
import { asBytes, asList, asName, asNumber, asStream, dictAt, numberAt, objectAt, pdfName } from '../pdf/objects';
import { PDFArray, type PDFDict, PDFHexString, type PDFObject } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { toHex } from '../pdf/strings';
import { graySamples } from './graySamples';
import { type Colors, LIGHT } from './light';

/** Inks of their own and palettes are other kinds. */
export type Kind = Colors | 'gray' | 'other';

const KINDS = new Map<string | undefined, Kind>([
  ...['DeviceRGB', 'RGB', 'CalRGB'].map(name => [name, 'rgb'] as const),
  ...['DeviceCMYK', 'CMYK'].map(name => [name, 'cmyk'] as const),
  ...['DeviceGray', 'G', 'CalGray'].map(name => [name, 'gray'] as const),
  ['Lab', 'lab'],
]);
const BY_COUNT: Readonly<Record<number, Kind>> = { 1: 'gray', 3: 'rgb', 4: 'cmyk' };
export const kindByCount = (count = 0): Kind => BY_COUNT[count] ?? 'other';

export function kindOf(space: PDFObject | undefined): Kind {
  const [family, profile] = asList(space) ?? [space];
  const name = asName(family);
  return name === 'ICCBased' ? kindByCount(numberAt(asStream(profile)?.dict, 'N')) : (KINDS.get(name) ?? 'other');
}

/** The colours of a palette, one after the other, and how many numbers make one in the space that they are in. */
export function paletteOf(space: PDFObject | undefined) {
  const [family, base, highest, lookup] = asList(space) ?? [];
  const data = asName(family) === 'Indexed' ? (asBytes(lookup) ?? readableBytes(asStream(lookup))) : undefined;
  const colors = data && Math.floor(data.length / ((asNumber(highest) ?? 0) + 1));
  return base && data && colors ? { base, data, colors } : undefined;
}

export const isColors = (kind: Kind): kind is Colors => kind in LIGHT;

/** As content names it. */
export const spaceAt = (name: string, resources: PDFDict | undefined) =>
  objectAt(dictAt(resources, 'ColorSpace'), name);
export const spaceOf = (name: string, resources: PDFDict | undefined): Kind =>
  KINDS.get(name) ?? kindOf(spaceAt(name, resources));

/** Of a pattern that has no colours, and is painted with one. */
export function paintOf(space: PDFObject | undefined): Kind {
  const [family, paint] = asList(space) ?? [];
  return asName(family) === 'Pattern' ? kindOf(paint) : 'other';
}

const GRAY_INKS = ['Black', 'All', 'None'];

/** Whether it has colours that don't become grey. */
export function hasInks(space: PDFObject | undefined): boolean {
  const [family, second] = asList(space) ?? [];
  const name = asName(family);
  if (name === 'Indexed') return hasInks(second);
  const isInk = name === 'Separation' || name === 'DeviceN';
  return isInk && (asList(second) ?? [second]).some(ink => !GRAY_INKS.includes(asName(ink) ?? ''));
}

export function hasColors(space: PDFObject | undefined): boolean {
  const [family, base] = asList(space) ?? [];
  return asName(family) === 'Indexed' ? hasColors(base) : hasInks(space) || isColors(kindOf(space));
}

/** Changes it in place: palettes get greys, and patterns without colours are painted with grey. */
export function makeSpaceGray(space: PDFObject | undefined): boolean {
  if (!(space instanceof PDFArray)) return false;
  const [family, base, highest, lookup] = asList(space) ?? [];
  const colors = kindOf(base);
  if (!isColors(colors)) return false;
  const gray = pdfName('DeviceGray');
  if (asName(family) === 'Pattern') space.set(1, gray);
  if (asName(family) !== 'Indexed') return false;

  const width = (asNumber(highest) ?? 0) + 1;
  const given = asBytes(lookup) ?? readableBytes(asStream(lookup));
  if (!given || !(width > 0 && width <= 256)) return false;
  const data = new Uint8Array(width * LIGHT[colors].count);
  data.set(given.subarray(0, data.length));
  const palette = graySamples({ width, height: 1, bits: 8, colors: LIGHT[colors].count, data }, colors);
  space.set(1, gray);
  space.set(3, PDFHexString.of(toHex(palette)));
  return true;
}
