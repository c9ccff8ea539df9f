import type { SignatureReport } from '../../../core/signing/report';
import { defineSlice, storedSlice } from '../../window/slices';
import { readStored, writeStored } from '../storage/storage';

/** What is said of a signature of the document. Its page is one of the document, and its field names its file where there are several. */
export interface DocumentSignature extends SignatureReport {
  /** Of the file that was checked. */
  sourceId: string;
}

export const signatureReports = defineSlice({
  /** What the dialog shows, while it is open. */
  dialog: null as readonly DocumentSignature[] | null,
  /** What the panel shows; null while the signatures are being checked. */
  panel: null as readonly DocumentSignature[] | null,
  /** Why the panel has nothing to show. */
  trouble: null as string | null,
});

const REVOCATION_KEY = 'quorvin-pdf.revocation';

/** Whether authorities are asked if they have revoked a certificate. */
export const revocationCheck = storedSlice(
  () => ({ on: readStored(REVOCATION_KEY) === 'on' }),
  ({ on }) => writeStored(REVOCATION_KEY, on ? 'on' : 'off'),
);
