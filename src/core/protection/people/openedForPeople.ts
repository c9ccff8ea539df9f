// Reading a file that is encrypted for people: what its opener has in place of a password (`keyAsPassword`).
import type { EncryptionInfo } from '../encryptionInfo';
import { PasswordError } from '../passwordError';
import { rightsForPeople } from '../permissions';
import { CertificateError } from './certificateError';
import { envelopesId } from './deriveKey';
import { isForPeople } from './isForPeople';
import { type FileKey, keyInPassword } from './keyAsPassword';

/** Nothing for a password, or for the key of another file. */
export function keyFor(info: EncryptionInfo, password: string): FileKey | undefined {
  const opened = keyInPassword(password);
  return isForPeople(info) && opened?.file === envelopesId(info.envelopes) ? opened : undefined;
}

/** With the rights of the opener: each may have his own. */
export function asOpened(info: EncryptionInfo | undefined, password: string): EncryptionInfo | undefined {
  const opened = info && keyFor(info, password);
  return opened ? { ...info, rights: rightsForPeople(opened.permissions) } : info;
}

/** Why the file doesn't open. */
export const keyMissing = (info: EncryptionInfo, tried?: string) =>
  isForPeople(info) ? new CertificateError() : new PasswordError(tried);
