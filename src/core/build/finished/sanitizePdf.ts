import { inventoryOf } from '../../cleaning/inventoryOf';
import type { SanitizeOptions, SanitizeReport } from '../../cleaning/sanitizing';
import { openPdf } from '../../pdf/openPdf';
import { rebuildFile } from './rebuildFile';

/** Takes out of a finished file what the options name. */
export async function sanitizePdf(bytes: Uint8Array, { password, ...sanitize }: SanitizeOptions) {
  const built = await rebuildFile(bytes, password, { sanitize });
  return { bytes: built.bytes, report: built.sanitized as SanitizeReport };
}

/** Counts in a finished file what `sanitizePdf` can take out. */
export const sanitizeInventory = async (bytes: Uint8Array, password?: string) =>
  inventoryOf(await openPdf(bytes, password));
