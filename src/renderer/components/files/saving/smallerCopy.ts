import { locale, t } from '../../../i18n';
import { askConfirm } from '../../kit/dialogs/prompts';

/** In bytes: the document as the user knows it, and the copy. */
interface Sizes {
  before: number;
  after: number;
}

export const kilobytes = (bytes: number) => t('{n} Ko', { n: Math.round(bytes / 1024).toLocaleString(locale) });

/** Asks about a copy that was to be smaller, and isn't. */
export const isSmallEnough = async (title: string, { before, after }: Sizes) =>
  after < before ||
  askConfirm({
    title,
    message: t('La copie ne serait pas plus petite : {before} → {after}. L’enregistrer quand même ?', {
      before: kilobytes(before),
      after: kilobytes(after),
    }),
    confirm: t('Enregistrer'),
  });
