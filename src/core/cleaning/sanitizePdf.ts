import { rewritePdf } from '../forms/rewritePdf';
import { openPdf } from '../pdf/openPdf';
import { forgetEditing } from './forgetEditing';
import { inventoryOf } from './inventoryOf';
import { sanitizeDocument } from './sanitizeDocument';
import type { SanitizeOptions } from './sanitizing';

/** Takes out of a finished file what the options name. It is as protected as it was. */
export const sanitizePdf = (bytes: Uint8Array, options: SanitizeOptions) =>
  rewritePdf(bytes, options.password, async doc => {
    const report = await sanitizeDocument(doc, options);
    if (options.metadata) forgetEditing(doc);
    return report;
  });

export const sanitizeInventory = async (bytes: Uint8Array, password?: string) =>
  inventoryOf(await openPdf(bytes, password));
