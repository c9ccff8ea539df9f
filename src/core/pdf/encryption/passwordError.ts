import { t } from '../../i18n';

/** A file needs a password, or another one: the caller may ask for it and try again. */
export class PasswordError extends Error {
  override readonly name: string = 'PasswordError';
  /** In a build, the source that needs it. */
  sourceId?: string;

  constructor(tried = '') {
    super(tried ? t('Mot de passe incorrect.') : t('Ce document est protégé par un mot de passe.'));
  }
}
