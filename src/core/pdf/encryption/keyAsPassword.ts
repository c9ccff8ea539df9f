import { bytesToHex, hexToBytes } from '@noble/hashes/utils.js';

/** What a certificate has unlocked. */
export interface FileKey {
  key: Uint8Array;
  /** The rights of whoever has opened the file, as the bits of /P. */
  permissions: number;
  /** `envelopesId` of the file: a key opens no other. */
  file: string;
}

/** Nobody can type what it begins with. */
const AS_PASSWORD = /^\0:((?:[\da-f]{2})+):(-?\d+):([\da-f]+)$/;

/**
 * A file that is encrypted for people has no password. Its key takes the place of one, and so goes wherever the passwords
 * of files go: to readers, builds and workers.
 */
export const keyAsPassword = ({ key, permissions, file }: FileKey) =>
  ['\0', bytesToHex(key), permissions, file].join(':');

export function keyInPassword(password: string): FileKey | undefined {
  const [, key, permissions, file = ''] = AS_PASSWORD.exec(password) ?? [];
  return key ? { key: hexToBytes(key), permissions: Number(permissions), file } : undefined;
}
