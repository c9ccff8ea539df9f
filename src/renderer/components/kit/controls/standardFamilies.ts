import type { StandardFamily } from '../../../../core/pdfFonts/standardFonts';
import { t } from '../../../i18n';

/** The fonts that every reader of PDF files has, as they are offered. */
export const STANDARD_FAMILIES: readonly { id: StandardFamily; label: string }[] = [
  { id: 'helvetica', label: t('Helvetica (Arial)') },
  { id: 'times', label: t('Times') },
  { id: 'courier', label: t('Courier') },
];
