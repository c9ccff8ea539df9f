import { constants, createVerify, type KeyObject, verify } from 'node:crypto';
import { joinBytes } from '../../../shared/joinBytes';
import { type Hash, OID, SIGNATURE_HASHES } from '../der/oids';

/** ECDSA as German authorities write it: both numbers one after the other (BSI TR-03111). */
const PLAIN_ECDSA: ReadonlyMap<string, Hash['name']> = new Map([
  ['0.4.0.127.0.7.1.1.4.1.1', 'sha1'],
  ['0.4.0.127.0.7.1.1.4.1.2', 'sha224'],
  ['0.4.0.127.0.7.1.1.4.1.3', 'sha256'],
  ['0.4.0.127.0.7.1.1.4.1.4', 'sha384'],
  ['0.4.0.127.0.7.1.1.4.1.5', 'sha512'],
]);

/** Named after the key alone, or with a digest of its own. */
const OTHERS: readonly string[] = [OID.rsaPss, OID.ed25519, OID.rsaEncryption, OID.ecPublicKey];

/** Whether signatures of this kind can be checked at all. */
export const knowsAlgorithm = (oid: string) =>
  SIGNATURE_HASHES.has(oid) || PLAIN_ECDSA.has(oid) || OTHERS.includes(oid);

/**
 * Never fails: what doesn't fit together is no signature. `digest` is for algorithms that name none themselves. Large data
 * comes in pieces, and is never joined.
 */
export function verifySignature(
  algorithm: string,
  digest: Hash['name'],
  data: Uint8Array | readonly Uint8Array[],
  key: KeyObject,
  signature: Uint8Array,
): boolean {
  const pieces = data instanceof Uint8Array ? [data] : data;
  try {
    if (algorithm === OID.ed25519) return verify(null, joinBytes(pieces), key, signature);
    const plain = PLAIN_ECDSA.get(algorithm);
    const verifier = createVerify(plain ?? SIGNATURE_HASHES.get(algorithm)?.name ?? digest);
    for (const piece of pieces) verifier.update(piece);
    if (plain) return verifier.verify({ key, dsaEncoding: 'ieee-p1363' }, signature);
    if (algorithm !== OID.rsaPss) return verifier.verify(key, signature);
    const padding = constants.RSA_PKCS1_PSS_PADDING;
    return verifier.verify({ key, padding, saltLength: constants.RSA_PSS_SALTLEN_AUTO }, signature);
  } catch {
    return false;
  }
}
