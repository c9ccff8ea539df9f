import { t } from '../../../i18n';

/** For the file dialog. */
export const KEY_FILES = { name: t('Certificat avec clé'), extensions: ['pfx', 'p12'] };
