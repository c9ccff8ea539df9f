import { createHash } from 'node:crypto';
import type { SigningSource } from '../../../core/signing/request';
import { t } from '../../i18n';
import { type Certificate, tryCertificate } from '../certificates/certificate';
import type { CoreServices } from '../thread/coreServices';
import { pfxIdentity } from './pfxIdentity';

/** Who signs, and how. */
export interface SigningIdentity {
  certificate: Certificate;
  /** The certificates that go into the signature: the signer's own among them, and the authorities above him. */
  chain: readonly Certificate[];
  /** Only of a certificate of the system. */
  thumbprint?: string;
  /** Signs with SHA-256: RSA with PKCS#1 v1.5, or ECDSA in its DER form. A card may ask its user for a code. */
  sign(data: Uint8Array): Promise<Uint8Array>;
}

export async function signingIdentity(
  { windowsCertificate, p12, password = '' }: SigningSource,
  core: Pick<CoreServices, 'certificateChain' | 'signDigest'>,
  parentWindow?: string,
): Promise<SigningIdentity> {
  if (windowsCertificate) return systemIdentity(windowsCertificate, core, parentWindow);
  if (p12) return pfxIdentity(p12, password);
  throw new Error(t('Choisissez un certificat de signature.'));
}

async function systemIdentity(
  asked: string,
  core: Pick<CoreServices, 'certificateChain' | 'signDigest'>,
  parentWindow: string | undefined,
): Promise<SigningIdentity> {
  const thumbprint = asked.toUpperCase();
  const chain = (await core.certificateChain(thumbprint)).flatMap(der => tryCertificate(der) ?? []);
  return {
    certificate: chain[0] as Certificate,
    chain,
    thumbprint,
    sign: data => core.signDigest(thumbprint, createHash('sha256').update(data).digest(), parentWindow),
  };
}
