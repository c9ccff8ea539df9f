import { asList, asName, asStream, listAt, numberAt, objectAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';

const COLORS = new Map([
  ['DeviceRGB', 3],
  ['CalRGB', 3],
  ['Lab', 3],
  ['DeviceCMYK', 4],
]);

interface ColorSpace {
  /** How many values make a pixel. */
  colors: number;
  /** The highest values are the darkest. */
  isInk: boolean;
}

/** Nothing when an image doesn't name its colour space. */
export function colorSpaceOf(image: PDFDict): ColorSpace | undefined {
  const [first, second] = listAt(image, 'ColorSpace') ?? [objectAt(image, 'ColorSpace')];
  const family = asName(first);
  if (!family) return undefined;
  const colors =
    (family === 'ICCBased' && numberAt(asStream(second)?.dict, 'N')) ||
    (family === 'DeviceN' && asList(second)?.length) ||
    (COLORS.get(family) ?? 1);
  return { colors, isInk: colors === 4 || family === 'Separation' || family === 'DeviceN' };
}
