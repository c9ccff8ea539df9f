import type { SignatureReport, VerifyOptions } from '../../../core/signing/report';

/** Certificates that the user of this workstation trusts himself. */
export interface ApprovedCertificate {
  der: Uint8Array;
  /** It vouches for what it has issued, too. */
  root: boolean;
}

/** Checks every signature of a file as it is stored. What is wrong with one stands in its report. */
export async function verifySignatures(
  _pdf: Uint8Array,
  _options: VerifyOptions,
  _approved: readonly ApprovedCertificate[],
): Promise<SignatureReport[]> {
  throw new Error('not built yet');
}
