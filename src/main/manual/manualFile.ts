import type { LanguageCode } from '../../core/i18n';

/** The manual's name in each language. */
export const manualFile = (language: LanguageCode) => (language === 'fr' ? 'manuel.pdf' : `manuel.${language}.pdf`);
