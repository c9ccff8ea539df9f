import { sign } from 'node:crypto';
import { t } from '../../i18n';
import { type PfxContent, readPfx } from './readPfx';
import type { SigningIdentity } from './signingIdentity';

/** The owner of a certificate file. */
export async function pfxIdentity(p12: Uint8Array, password: string): Promise<SigningIdentity> {
  const { key, certificate, others } = ownerOf(await readPfx(p12, password));
  return {
    certificate,
    chain: [certificate, ...others],
    sign: async data => sign('sha256', data, key),
  };
}

/** The first key that has its certificate: a file may hold those of whole authorities too. */
function ownerOf({ certificates, ...content }: PfxContent) {
  const keys = content.keys.filter(({ asymmetricKeyType: type }) => type === 'rsa' || type === 'ec');
  if (!keys.length) throw new Error(t('Ce fichier ne contient pas de clé privée : impossible de signer.'));
  if (!certificates.length) throw new Error(t('Aucun certificat trouvé dans ce fichier.'));
  for (const key of keys) {
    const certificate = certificates.find(({ x509 }) => x509.checkPrivateKey(key));
    if (certificate) return { key, certificate, others: certificates.filter(other => other !== certificate) };
  }
  throw new Error(t('Aucun certificat du fichier ne correspond à la clé privée.'));
}
