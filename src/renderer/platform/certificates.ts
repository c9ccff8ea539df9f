import type { Desktop } from '../../bridge/contract';
import type { Envelope } from '../../core/protection/people/lockForPeople';

/** What the core does with certificates for documents that are encrypted for people. A failure is a sentence for the user. */
export const certificateServices = (desktop: Desktop) => ({
  readRecipient: (file: Uint8Array) => desktop.readRecipientCertificate(file),
  encrypt: (envelopes: Envelope[]) => desktop.encryptForCertificates(envelopes),
  decrypt: (envelopes: Uint8Array[], p12: Uint8Array, password: string) =>
    desktop.decryptWithCertificate(envelopes, p12, password),
});
