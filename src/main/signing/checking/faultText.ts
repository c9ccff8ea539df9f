import { t } from '../../i18n';
import { nameShown } from '../certificates/certificate';
import type { PathFault } from './pathFault';

/** Why a known authority doesn't vouch for the signer. */
export function faultText({ kind, certificate: { subjectName, x509 } }: PathFault, isSigner: boolean): string {
  const name = nameShown(subjectName) || x509.subject;
  if (kind === 'expired')
    return t(
      'Le certificat de l’autorité « {name} » n’était pas valable à la date de signature : l’identité du signataire n’est pas garantie.',
      { name },
    );
  if (kind === 'noAuthority')
    return t(
      'Le certificat de « {name} » n’est pas celui d’une autorité : il ne garantit pas l’identité d’autres personnes.',
      { name },
    );
  if (kind === 'shortKey')
    return t('La clé de « {name} » est trop courte pour être sûre : l’identité du signataire n’est pas garantie.', {
      name,
    });
  if (kind === 'notAllowed')
    return t(
      'L’autorité « {name} » n’a pas le droit d’habiliter d’autres autorités : l’identité du signataire n’est pas garantie.',
      { name },
    );
  if (kind === 'otherNames')
    return t(
      'L’autorité « {name} » n’a pas le droit de certifier ce nom : l’identité du signataire n’est pas garantie.',
      { name },
    );
  if (kind === 'encryptionOnly')
    return t('Certificat fait pour chiffrer, pas pour signer : il ne garantit pas l’identité du signataire.');
  if (kind === 'unknownLimit')
    return t(
      'Le certificat de « {name} » a une restriction que ce programme ne connaît pas : l’identité du signataire n’est pas garantie.',
      { name },
    );
  return isSigner
    ? t('Certificat de serveur web : il n’est pas fait pour signer, et ne garantit pas l’identité du signataire.')
    : t('L’autorité « {name} » ne certifie que des serveurs web : l’identité du signataire n’est pas garantie.', {
        name,
      });
}
