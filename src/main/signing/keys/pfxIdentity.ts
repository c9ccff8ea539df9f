import { sign } from 'node:crypto';
import { t } from '../../i18n';
import { isValidAt, maySign } from '../certificates/certificate';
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

/** A file may hold the certificates of authorities too, outdated ones, and those that only encrypt. */
export function ownerOf({ certificates, ...content }: PfxContent) {
  const keys = content.keys.filter(({ asymmetricKeyType: type }) => type === 'rsa' || type === 'ec');
  if (!keys.length) throw new Error(t('Ce fichier ne contient pas de clé privée : impossible de signer.'));
  if (!certificates.length) throw new Error(t('Aucun certificat trouvé dans ce fichier.'));
  const owners = keys.flatMap(key =>
    certificates.filter(({ x509 }) => x509.checkPrivateKey(key)).map(certificate => ({ key, certificate })),
  );
  const owner =
    owners.find(({ certificate }) => isValidAt(certificate.x509, Date.now()) && maySign(certificate)) ?? owners[0];
  if (!owner) throw new Error(t('Aucun certificat du fichier ne correspond à la clé privée.'));
  return { ...owner, others: certificates.filter(other => other !== owner.certificate) };
}
