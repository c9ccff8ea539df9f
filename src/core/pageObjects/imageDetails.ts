import { compact } from '../../shared/compact';
import { asDict, asName, dictAt, inheritedAt, numberAt, oneOrManyAt, streamAt } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import { filtersOf } from '../pdf/streams/streamBytes';
import type { PageObject } from './pageObject';

export interface ImageDetails {
  pixelWidth?: number;
  pixelHeight?: number;
  bitsPerComponent?: number;
  /** As the file calls them: "DeviceRGB", "ICCBased"; "DCTDecode". */
  colorSpace?: string;
  filter?: string;
}

/** What the file says of an image; null for any other object. */
export function imageDetails({ node }: PDFPage, { kind, name }: PageObject): ImageDetails | null {
  const image = streamAt(dictAt(asDict(inheritedAt(node, 'Resources')), 'XObject'), name)?.dict;
  if (kind !== 'image' || !image) return null;
  return compact({
    pixelWidth: numberAt(image, 'Width'),
    pixelHeight: numberAt(image, 'Height'),
    bitsPerComponent: numberAt(image, 'BitsPerComponent'),
    colorSpace: asName(oneOrManyAt(image, 'ColorSpace')[0]),
    // Those before it only pack it once more.
    filter: filtersOf(image).at(-1),
  });
}
