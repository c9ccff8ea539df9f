import type { LanguageCode } from '../core/i18n';
import { event, given, message, request, synchronous } from './member';

export const applicationMembers = {
  /** → current and latest version, up-to-date flag, download address, notes, date */
  checkUpdates: request().answers<unknown>(),
  /** → the downloaded installer */
  downloadUpdate: request().answers<unknown>(),
  cancelUpdate: message(),
  /** received, total */
  onUpdateProgress: event(given<number>(), given<number>()),
  restartToUpdate: message(),
  setLanguage: message(given<LanguageCode>()),
  /** The language in which the program was installed. */
  installLanguage: synchronous<LanguageCode | null>(),
  /** topic */
  openManual: request(given<string>()).answers<void>(),
};
