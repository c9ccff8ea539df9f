import { given, request } from './member';

export const protectionMembers = {
  /** certificate bytes → recipient facts */
  readRecipientCertificate: request(given()).answers<unknown>(),
  /** PDF bytes, certificates, permissions, per-recipient permissions, options → encrypted PDF bytes */
  encryptForCertificates: request(given(), given(), given(), given(), given()).answers<unknown>(),
  /** PDF bytes, certificate file bytes, password → bytes, kept envelope, permissions */
  decryptWithCertificate: request(given(), given(), given()).answers<unknown>(),
  /** PDF bytes, envelope → encrypted PDF bytes */
  reencryptForCertificates: request(given(), given()).answers<unknown>(),
};
