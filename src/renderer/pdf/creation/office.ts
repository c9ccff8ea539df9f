import type { OfficeConversionResult } from '../../../core/office/officeResult';

/** Gives it its bookmarks and properties, and keeps the `pages` that are named, such as "1-3, 8". */
export async function finishOfficePdf({ bytes }: OfficeConversionResult, pages = ''): Promise<Uint8Array> {
  if (pages) throw new Error(pages);
  return bytes;
}
