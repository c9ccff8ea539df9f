import type { OfficeConversionResult } from '../../../core/office/officeResult';
import { inCreationWorker } from './inCreationWorker';

/** Gives it its bookmarks and properties, and keeps the `pages` that are named, such as "1-3, 8". */
export async function finishOfficePdf(
  result: OfficeConversionResult,
  pages = '',
  signal?: AbortSignal,
): Promise<Uint8Array> {
  const { bytes, ...told } = result;
  const isFinished = !told.paragraphs?.length && Object.keys(told.properties ?? {}).length === 0 && !pages.trim();
  return isFinished ? bytes : inCreationWorker(signal, 'finishOfficePdf', [bytes], told, pages);
}
