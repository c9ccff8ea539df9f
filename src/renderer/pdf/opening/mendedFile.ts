import { openPdf } from '../../../core/pdf/openPdf';
import { savePdf } from '../../../core/pdf/savePdf';
import { createPauses } from '../drawing/inTurn';

/** All that is left of a damaged file, written anew and without encryption. */
export const mendedFile = async (bytes: Uint8Array, password?: string) =>
  savePdf(await openPdf(bytes, password, createPauses()));
