import { createHash } from 'node:crypto';
import { sameBytes } from '../../../core/pdf/strings';
import type { Certificate } from '../certificates/certificate';
import type { Hash } from '../der/oids';
import type { CmsSigner } from './parseCms';
import { verifySignature } from './verifySignature';

export function digestOf({ name }: Hash, pieces: readonly Uint8Array[]): Uint8Array {
  const digest = createHash(name);
  for (const piece of pieces) digest.update(piece);
  return digest.digest();
}

/** There are more kinds of keys than Node knows. */
export function hasKnownKey({ x509 }: Certificate): boolean {
  try {
    return !!x509.publicKey;
  } catch {
    return false;
  }
}

/** Whether the content was signed with the key of this certificate. */
export function isSignedBy(
  { x509 }: Certificate,
  { hash, signedAttrs, messageDigest, sigAlgOid, signature }: CmsSigner,
  content: readonly Uint8Array[],
): boolean {
  if (!hash) return false;
  if (signedAttrs && !(messageDigest && sameBytes(messageDigest, digestOf(hash, content)))) return false;
  return verifySignature(sigAlgOid, hash.name, signedAttrs ?? content, x509.publicKey, signature);
}

/** Another certificate may have the same key: a signer can name the digest of his own. */
export const isMeant = ({ der }: Certificate, { certHash }: CmsSigner) =>
  !certHash || sameBytes(certHash.value, digestOf(certHash.hash, [der]));
