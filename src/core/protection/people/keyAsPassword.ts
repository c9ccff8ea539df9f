import { bytesToHex, hexToBytes } from '@noble/hashes/utils.js';

/** What a certificate has unlocked. */
export interface FileKey {
  key: Uint8Array;
  /** The rights of whoever has opened the file, as the bits of /P. */
  permissions: number;
  /** `envelopesId` of the file: a key opens no other. */
  file: string;
}

/** Nobody can type it. */
const MARK = '\0';

/**
 * A file that is encrypted for people has no password. Its key takes the place of one, and so goes wherever the passwords
 * of files go: to readers, builds and workers.
 */
export const keyAsPassword = ({ key, permissions, file }: FileKey) =>
  [MARK, bytesToHex(key), permissions, file].join(':');

export function keyInPassword(password: string): FileKey | undefined {
  const [mark, key = '', permissions, file = ''] = password.split(':');
  return mark === MARK ? { key: hexToBytes(key), permissions: Number(permissions), file } : undefined;
}
