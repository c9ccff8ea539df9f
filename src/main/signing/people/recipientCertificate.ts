import type { CertificateRecipient } from '../../../core/pdf/encryption/certificateProtection';
import { t } from '../../i18n';
import { type Certificate, isValidAt } from '../certificates/certificate';
import { certificateInfo } from '../certificates/certificateInfo';
import { certificatesIn } from '../certificates/certificatesIn';
import { OID } from '../der/oids';
import { contentOf, readTlv } from '../der/readDer';

/** The one in a file for which a document can be encrypted; authorities and those that only sign may stand beside it. */
export function recipientCertificate(file: Uint8Array): Certificate {
  const found = certificatesIn(file);
  if (!found.length)
    throw new Error(t('Certificat illisible : fichier .cer, .crt ou .pem attendu (clé publique du destinataire).'));
  const people = found.some(({ x509 }) => !x509.ca) ? found.filter(({ x509 }) => !x509.ca) : found;
  const usable = people.filter(hasRsaKey);
  const now = Date.now();
  const best = usable.find(other => !signsOnly(other) && isValidAt(other.x509, now));
  const certificate = best ?? usable.find(other => !signsOnly(other)) ?? usable[0];
  if (!certificate) throw new Error(t('Seuls les certificats RSA sont pris en charge pour le chiffrement.'));
  return certificate;
}

export function readRecipientCertificate(file: Uint8Array): CertificateRecipient {
  const certificate = recipientCertificate(file);
  const { name, email, issuer, validTo } = certificateInfo(certificate);
  const der = Buffer.from(certificate.der).toString('base64');
  return { name, email, issuer, validTo, der, signsOnly: signsOnly(certificate) };
}

/** Not every key will do: there are some that Node doesn't know, and RSA keys that only sign. */
function hasRsaKey({ x509 }: Certificate): boolean {
  try {
    return x509.publicKey.asymmetricKeyType === 'rsa';
  } catch {
    return false;
  }
}

/** Encryption of keys and of data, the third and fourth bits; without the extension all is allowed. */
function signsOnly(certificate: Certificate): boolean {
  const usage = certificate.extension(OID.keyUsage);
  return !!usage && !((contentOf(usage, readTlv(usage))[1] ?? 0) & 0x30);
}
