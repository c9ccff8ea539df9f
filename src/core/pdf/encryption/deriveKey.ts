import { sha1 } from '@noble/hashes/legacy.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import { joinBytes } from '../../../shared/joinBytes';
import { littleEndian, NO_BYTES } from './keys';

/** Of a file for people: each that they lock has others. */
export const envelopesId = (envelopes: readonly Uint8Array[]) => bytesToHex(sha256(joinBytes(envelopes)).slice(0, 8));

/** Of a file for people (ISO 32000-2, 7.6.5.3). Each of them finds the same seed in his envelope. */
export function fileKey(seed: Uint8Array, envelopes: readonly Uint8Array[], encryptMetadata: boolean, bits: number) {
  const digest = bits === 256 ? sha256 : sha1;
  return digest(joinBytes([seed, ...envelopes, encryptMetadata ? NO_BYTES : littleEndian(-1)])).slice(0, bits / 8);
}
