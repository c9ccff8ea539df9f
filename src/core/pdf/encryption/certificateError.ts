import { t } from '../../i18n';
import { PasswordError } from './passwordError';

/**
 * A file is encrypted for people: it takes what the certificate of one of them unlocks (`unlockForPeople`), where others
 * take a password. Those who ask the user tell the two apart by their names.
 */
export class CertificateError extends PasswordError {
  override readonly name = 'CertificateError';
  override message = t(
    'Ce document est chiffré pour certaines personnes : il s’ouvre avec le certificat de l’une d’elles.',
  );
}
