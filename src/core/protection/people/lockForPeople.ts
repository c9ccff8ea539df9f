import type { DocumentSecurity } from '../security';
import type { CertificateProtection } from './certificateProtection';

/** What a group of people with the same rights is told, and nobody else can read. */
export interface Envelope {
  /** Those of the group: DER or PEM. */
  certificates: Uint8Array[];
  content: Uint8Array;
}

/** Gives each as a message that only its group opens, in DER. Certificates and keys are the core's. */
export type SealEnvelopes = (envelopes: Envelope[]) => Promise<Uint8Array[]>;

/**
 * The encryption of a document for people, in the form in which `encryptDocument` takes any: its `kept` has the dictionary
 * and the key. Only the build enciphers, as for a password.
 */
export async function lockForPeople(
  _protection: CertificateProtection,
  _seal: SealEnvelopes,
): Promise<DocumentSecurity> {
  throw new Error('not there yet');
}
