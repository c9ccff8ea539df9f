import { sha1 } from '@noble/hashes/legacy.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, hexToBytes } from '@noble/hashes/utils.js';
import { joinBytes } from '../../../shared/joinBytes';
import { littleEndian, NO_BYTES } from '../keys';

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

export const envelopesId = (envelopes: readonly Uint8Array[]) => bytesToHex(sha256(joinBytes(envelopes)).slice(0, 8));

/** Of a file for people (ISO 32000-2, 7.6.5.3). Each of them finds the same seed in his envelope. */
export function fileKey(seed: Uint8Array, envelopes: readonly Uint8Array[], encryptMetadata: boolean, bits: number) {
  const digest = bits === 256 ? sha256 : sha1;
  return digest(joinBytes([seed, ...envelopes, encryptMetadata ? NO_BYTES : littleEndian(-1)])).slice(0, bits / 8);
}
