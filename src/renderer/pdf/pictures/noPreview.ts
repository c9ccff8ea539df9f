import { t } from '../../i18n';

/** An error whose message is a sentence for the user, where others only tell of a damaged file. */
export class NoPreview extends Error {}

export const tooLarge = () =>
  new NoPreview(t('Ce fichier est trop volumineux pour un aperçu : ouvrez-le ou enregistrez-le.'));
