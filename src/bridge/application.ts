import type { LanguageCode } from '../core/i18n';
import { given, message, synchronous } from './member';

export const applicationMembers = {
  setLanguage: message(given<LanguageCode>()),
  /** The language in which the program was installed. */
  installLanguage: synchronous<LanguageCode | null>(),
};
