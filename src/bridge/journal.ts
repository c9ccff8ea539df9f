import { event, flag, given, message, request, text } from './member';

export interface PageError {
  source: string;
  message: string;
  detail?: string;
}
export interface PageEvent {
  level: 'INFO' | 'AVERT';
  category: string;
  message: string;
}
export interface JournalText {
  path: string;
  folder: string;
  text: string;
  /** Of all journal files, in bytes. */
  size: number;
}

export type ReportOrigin = 'aide' | 'plantage' | 'ecran-erreur' | 'ecran-secours';

export interface CrashCause {
  kind: 'onglet' | 'ecran-erreur' | 'affichage' | 'principal' | 'arret-brutal';
  /** ISO 8601. */
  at: string;
  detail: string;
}

/** The step that a page notes before it opens the system's print dialog: it does not answer until that closes. */
export const PRINT_DIALOG_OPEN = 'boîte d’impression de Windows ouverte';

export const journalMembers = {
  logError: message(given<PageError>()),
  logEvent: message(given<PageEvent>()),
  /** kind, text */
  noteActivity: message(given<'start' | 'step' | 'end'>(), text(200)),
  errorLogRead: request().answers<JournalText>(),
  /** Null where the program has no service to send them to. */
  errorReportsGet: request().answers<boolean | null>(),
  errorReportsSet: request(flag).answers<void>(),
  openJournalFolder: request().answers<void>(),
  /** origin → path of the saved report, or null */
  saveReport: request(given<ReportOrigin>()).answers<string | null>(),
  /** The cause shown by the crash window. */
  crashInfo: request().answers<CrashCause | null>(),
  onCrashInfoChanged: event(),
  closeCrashWindow: message(),
};
