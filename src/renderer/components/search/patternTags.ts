import type { PatternPlace } from '../../../core/search/findPatterns';
import { t } from '../../i18n';

/** What was found, in a word. */
export const PATTERN_TAG: Record<PatternPlace['pattern'], string> = {
  phone: t('Téléphone'),
  email: t('E-mail'),
  iban: t('IBAN'),
  nir: t('Sécu'),
  nirForeign: t('Sécu (étranger)'),
  card: t('Carte'),
  date: t('Date'),
  postal: t('Code postal'),
  mask: t('Masque'),
};
