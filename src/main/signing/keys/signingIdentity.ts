import type { SigningSource } from '../../../core/signing/request';
import { t } from '../../i18n';
import type { Certificate } from '../certificates/certificate';
import type { CoreServices } from '../thread/coreServices';
import { pfxIdentity } from './pfxIdentity';

/** Who signs, and how. */
export interface SigningIdentity {
  certificate: Certificate;
  /** Those that go into the signature: the signer's own among them, and the authorities above him. */
  chain: readonly Certificate[];
  /** Only of a certificate of the system. */
  thumbprint?: string;
  /** Signs with SHA-256: RSA with PKCS#1 v1.5, or ECDSA in its DER form. A card may ask its user for a code. */
  sign(data: Uint8Array): Promise<Uint8Array>;
}

export async function signingIdentity(
  { p12, password = '' }: SigningSource,
  _core: CoreServices,
  _parentWindow?: string,
): Promise<SigningIdentity> {
  if (p12) return pfxIdentity(p12, password);
  throw new Error(t('Choisissez un certificat de signature.'));
}
