import type { ApprovedIdentity } from '../../core/signing/report';
import type { ApprovedCertificate } from './checking/verifySignatures';

/** The certificates that the user of this workstation trusts because he says so. */
export interface TrustStore {
  list(): ApprovedIdentity[];
  /** Takes all certificates of a file, and gives the number of the new ones. */
  add(file: Uint8Array, root: boolean): number;
  remove(fingerprint: string): void;
  setRoot(fingerprint: string, root: boolean): void;
  certificates(): ApprovedCertificate[];
}

export function trustStore(_file: string): TrustStore {
  return { list: () => [], add: () => 0, remove() {}, setRoot() {}, certificates: () => [] };
}
