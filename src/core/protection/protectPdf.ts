import { forWeb } from '../reduction/linearizePdf';
import { encryptPdf } from './encryptDocument';
import type { DocumentSecurity } from './security';

/** Encrypts a finished file that anyone can open. */
export async function protectPdf(pdf: Uint8Array, security: DocumentSecurity, isForWeb: boolean) {
  const bytes = await encryptPdf(pdf, security);
  return isForWeb ? forWeb(bytes, { security }) : { bytes };
}
