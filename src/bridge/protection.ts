import type { CertificateRecipient } from '../core/protection/people/certificateProtection';
import type { Envelope } from '../core/protection/people/lockForPeople';
import { isRecord } from '../shared/json';
import { type Argument, bytes, listOf, request, text } from './member';

const envelope: Argument<Envelope> = value => {
  const { certificates, content } = isRecord(value) ? value : {};
  return { certificates: listOf(bytes)(certificates), content: bytes(content) };
};

/** Documents themselves are enciphered in the page, by the build. */
export const protectionMembers = {
  /** The bytes of a certificate file. */
  readRecipientCertificate: request(bytes).answers<CertificateRecipient>(),
  /** Gives each envelope as a message that only the holders of its certificates open, in DER. */
  encryptForCertificates: request(listOf(envelope)).answers<Uint8Array[]>(),
  /** Such messages, a certificate file and its password → what the first one holds that opens. */
  decryptWithCertificate: request(listOf(bytes), bytes, text()).answers<Uint8Array>(),
};
