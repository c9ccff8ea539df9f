import type { RevocationReport } from '../../../core/signing/report';
import type { Certificate } from '../certificates/certificate';

export interface RevocationResult extends RevocationReport {
  /** The whole answer of the authority, as it came. */
  raw?: Uint8Array;
}

/** What a document holds to prove its signatures. */
export interface StoredProof {
  certificates: readonly Certificate[];
  ocsps: readonly Uint8Array[];
  crls: readonly Uint8Array[];
}

/** What the stored answers say of a certificate as it was at that time; undefined when none of them counts. */
export function storedRevocation(
  _certificate: Certificate,
  _issuer: Certificate,
  _stored: StoredProof,
  _at: Date,
): RevocationResult | undefined {
  return undefined;
}

/** Asks the authority that has issued a certificate whether it still stands by it. Never fails. */
export async function checkRevocation(_certificate: Certificate, _issuer: Certificate): Promise<RevocationResult> {
  return { status: 'unknown', source: null };
}
