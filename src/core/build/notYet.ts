import { t } from '../i18n';

/**
 * Holds the place of a stage that is not there yet. What it would write is never skipped: the build fails.
 * `what` is marked by `french`.
 */
export const notYet =
  <Subject>(what: string, isAsked: (subject: Subject) => unknown) =>
  (subject: Subject) => {
    if (isAsked(subject)) throw new Error(t('Cette version ne sait pas encore enregistrer {what}.', { what: t(what) }));
  };
