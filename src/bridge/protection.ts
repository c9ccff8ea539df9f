import type { CertificateRecipient } from '../core/pdf/encryption/certificateProtection';
import { type Permissions, readPermissions } from '../core/pdf/encryption/permissions';
import type { Envelope } from '../core/protection/people/lockForPeople';
import { type DocumentSecurity, isAlgorithm, type Scope } from '../core/protection/security';
import { isRecord, oneOf } from '../shared/json';
import { type Argument, bytes, flag, listOf, request, text } from './member';

export interface ProtectedPdf {
  bytes: Uint8Array;
  /** Why its first page could not be put first, for the user. */
  notForWeb?: string;
  /** Opens the file, for the page that has just made it (`keyAsPassword`). */
  password?: string;
}

const envelope: Argument<Envelope> = value => {
  const { certificates, content } = isRecord(value) ? value : {};
  return { certificates: listOf(bytes)(certificates), content: bytes(content) };
};

const security: Argument<DocumentSecurity> = value => {
  const { userPassword, ownerPassword, permissions, algorithm, scope } = isRecord(value) ? value : {};
  return {
    userPassword: text()(userPassword),
    ownerPassword: text()(ownerPassword),
    permissions: readPermissions(isRecord(permissions) ? permissions : {}) as Permissions,
    algorithm: isAlgorithm(algorithm) ? algorithm : 'AES-256',
    scope: oneOf(['allButMetadata', 'attachments'])(scope) ? (scope as Scope) : 'all',
  };
};

/** Documents themselves are enciphered in the page, by the build, unless only the core can read their passwords. */
export const protectionMembers = {
  /** The bytes of a certificate file. */
  readRecipientCertificate: request(bytes).answers<CertificateRecipient>(),
  /** Gives each envelope as a message that only the holders of its certificates open, in DER. */
  encryptForCertificates: request(listOf(envelope)).answers<Uint8Array[]>(),
  /** Such messages, a certificate file and its password → what the first one holds that opens. */
  decryptWithCertificate: request(listOf(bytes), bytes, text()).answers<Uint8Array>(),
  /** The protection of a creation profile → its protected form; null where the system has no protected storage. */
  protectProfileSecurity: request(security).answers<string | null>(),
  /** Fails with a sentence when such a form can't be read here. */
  checkProfileSecurity: request(text()).answers<void>(),
  /** A plain PDF, such a form, whether the file is to be one for the Web → the protected PDF. */
  protectCreatedPdf: request(bytes, text(), flag).answers<ProtectedPdf>(),
};
