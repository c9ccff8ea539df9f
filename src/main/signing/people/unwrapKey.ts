import { constants, type KeyObject, privateDecrypt, randomBytes } from 'node:crypto';
import { HASHES, OID } from '../der/oids';
import { children, oidOf, type Tlv } from '../der/readDer';

/** The key of an envelope, as long as its cipher wants it. `method` tells how it was encrypted for the owner of `own`. */
export function unwrapKey(der: Uint8Array, method: Tlv, encrypted: Uint8Array, own: KeyObject, length: number) {
  const [id, parameters] = children(der, method) as [Tlv, Tlv?];
  if (oidOf(der, id) === OID.rsaOaep) {
    const digest = parameters && children(der, parameters).find(({ tag }) => tag === 0xa0);
    const named = digest && children(der, children(der, digest)[0] as Tlv)[0];
    const oaepHash = HASHES.get(named ? oidOf(der, named) : OID.sha1)?.name;
    return privateDecrypt({ key: own, padding: constants.RSA_PKCS1_OAEP_PADDING, oaepHash }, encrypted);
  }
  // Node refuses to take off the usual padding itself.
  return withoutPadding(privateDecrypt({ key: own, padding: constants.RSA_NO_PADDING }, encrypted), length);
}

/**
 * PKCS#1 v1.5: 0, 2, eight and more other bytes, 0 and the key. A wrong padding takes as long, and gives a key that opens
 * nothing: whoever can tell it apart finds out in the end what others were sent.
 */
function withoutPadding(block: Uint8Array, length: number): Uint8Array {
  const start = block.length - length;
  let wrong = (block[0] as number) | ((block[1] as number) ^ 2) | (block[start - 1] as number);
  // Below zero only for a byte that is 0.
  for (let at = 2; at < start - 1; at++) wrong |= (((block[at] as number) - 1) >> 8) & 1;
  // All bits set, or none.
  const right = (wrong - 1) >> 8;
  return randomBytes(length).map((byte, at) => (byte & ~right) | ((block[start + at] as number) & right));
}
