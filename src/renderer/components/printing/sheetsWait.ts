import { t } from '../../i18n';

/** Whoever is told that the print has ended looks for the paper. */
export const sheetsWait = (printer: string) =>
  t('L’imprimante {printer} est arrêtée (en pause, hors ligne, sans papier…) : les feuilles y attendent.', { printer });
