// How the standard security handler makes its keys; the algorithms are numbered as in ISO 32000-2, 7.6.4.
import { cbc } from '@noble/ciphers/aes.js';
import { md5 } from '@noble/hashes/legacy.js';
import { sha256, sha384, sha512 } from '@noble/hashes/sha2.js';
import { hexToBytes } from '@noble/hashes/utils.js';
import { joinBytes } from '../../../shared/joinBytes';
import { rc4 } from './rc4';

export const PADDING = hexToBytes('28bf4e5e4e758a4164004e56fffa01082e2e00b6d0683e802f0ca9fe6453697a');
export const NO_BYTES = new Uint8Array();

export const padded = (password: Uint8Array) => joinBytes([password, PADDING]).subarray(0, 32);
export const littleEndian = (value: number) => Uint8Array.of(value, value >> 8, value >> 16, value >> 24);
export const randomBytes = (count: number) => crypto.getRandomValues(new Uint8Array(count));

/** AES on whole blocks, as revisions 5 and 6 wrap their keys. */
export const wholeBlocks = (key: Uint8Array, vector: Uint8Array = new Uint8Array(16)) =>
  cbc(key, vector, { disablePadding: true });

/** What the keys of revisions 2 to 4 depend on, beside a password. */
export interface KeyFacts {
  revision: number;
  keyBytes: number;
  o: Uint8Array;
  p: number;
  id0: Uint8Array;
  encryptMetadata: boolean;
}

/** Once in revision 2, else twenty times with changing keys. The order of the passes makes no difference. */
function rc4Passes(revision: number, key: Uint8Array, data: Uint8Array) {
  let result = data;
  for (let pass = 0; pass < (revision > 2 ? 20 : 1); pass++) {
    result = rc4(
      key.map(byte => byte ^ pass),
      result,
    );
  }
  return result;
}

function digestAgain(revision: number, digest: Uint8Array, length: number) {
  let result = digest;
  for (let round = 0; revision > 2 && round < 50; round++) result = md5(result.subarray(0, length));
  return result;
}

/** Algorithms 2, 4 and 5: the file's key for an open password, and the bytes with which /U begins. */
export function r4KeyAndUser(password: Uint8Array, { revision, keyBytes, o, p, id0, encryptMetadata }: KeyFacts) {
  const plainMetadata = revision >= 4 && !encryptMetadata ? littleEndian(-1) : NO_BYTES;
  const digest = md5(joinBytes([padded(password), o.subarray(0, 32), littleEndian(p), id0, plainMetadata]));
  const key = digestAgain(revision, digest, keyBytes).slice(0, keyBytes);
  return { key, u: rc4Passes(revision, key, revision > 2 ? md5(joinBytes([PADDING, id0])) : PADDING) };
}

/** Algorithms 3 and 7: the permissions password turns the padded open password into /O, and back. */
export function r4Owner(password: Uint8Array, data: Uint8Array, revision: number, keyBytes: number): Uint8Array {
  return rc4Passes(revision, digestAgain(revision, md5(padded(password)), 16).slice(0, keyBytes), data);
}

const DIGESTS = [sha256, sha384, sha512];

/** Algorithm 2.B. Revision 5 stops at the first digest. */
export function hashR6(revision: number, password: Uint8Array, salt: Uint8Array, extra: Uint8Array): Uint8Array {
  const cut = password.subarray(0, 127);
  let hash: Uint8Array = sha256(joinBytes([cut, salt, extra]));
  for (let round = 0; revision > 5; round++) {
    const repeated = joinBytes(Array(64).fill(joinBytes([cut, hash, extra])));
    const mixed = wholeBlocks(hash.slice(0, 16), hash.slice(16, 32)).encrypt(repeated);
    const choice = mixed.subarray(0, 16).reduce((sum, byte) => sum + byte, 0) % 3;
    hash = (DIGESTS[choice] as typeof sha256)(mixed);
    if (round >= 63 && (mixed.at(-1) as number) <= round - 31) break;
  }
  return hash.slice(0, 32);
}
