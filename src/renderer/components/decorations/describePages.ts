import { t } from '../../i18n';

export const describePages = ({ from, to }: { from: number; to?: number }) =>
  to
    ? t('pages {from} à {to}', { from, to })
    : from > 1
      ? t('à partir de la page {from}', { from })
      : t('toutes les pages');
