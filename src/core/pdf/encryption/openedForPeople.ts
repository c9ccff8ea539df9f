// Reading a file with what its opener has in place of a password (`keyAsPassword`).

import { CertificateError } from './certificateError';
import { envelopesId } from './deriveKey';
import type { EncryptionInfo } from './encryptionInfo';
import { isForPeople } from './isForPeople';
import { type FileKey, keyInPassword } from './keyAsPassword';
import { PasswordError } from './passwordError';
import { rightsForPeople } from './permissions';

/** Names a file among the encrypted ones. */
export const lockId = (info: EncryptionInfo) => envelopesId(isForPeople(info) ? info.envelopes : [info.o, info.u]);

/** Nothing for a password, or for the key of another file. */
export function keyFor(info: EncryptionInfo, password: string): FileKey | undefined {
  const opened = keyInPassword(password);
  return opened && opened.file === lockId(info) ? opened : undefined;
}

/** With the rights of the opener: each may have his own. */
export function asOpened(info: EncryptionInfo | undefined, password: string): EncryptionInfo | undefined {
  const opened = info && isForPeople(info) && keyFor(info, password);
  return opened ? { ...info, rights: rightsForPeople(opened.permissions) } : info;
}

/** Why the file doesn't open. */
export const keyMissing = (info: EncryptionInfo, tried?: string) =>
  isForPeople(info) ? new CertificateError() : new PasswordError(tried);
