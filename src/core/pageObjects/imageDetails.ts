import { compact } from '../../shared/compact';
import { asDict, asName, dictAt, inheritedAt, numberAt, oneOrManyAt, streamAt } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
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
  const firstName = (key: string) => asName(oneOrManyAt(image, key)[0]);
  return compact({
    pixelWidth: numberAt(image, 'Width'),
    pixelHeight: numberAt(image, 'Height'),
    bitsPerComponent: numberAt(image, 'BitsPerComponent'),
    colorSpace: firstName('ColorSpace'),
    filter: firstName('Filter'),
  });
}
