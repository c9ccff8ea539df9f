import { t } from '../i18n';
import { logError } from '../journal/errorLog';
import type { Dialogs, ShellWindow } from '../shell/shell';

/** Its user has waited for the update, and got the former version back. */
export async function tellMissedUpdate(dialogs: Dialogs, window: ShellWindow, version: string) {
  const message = t('La version {version} n’a pas pu être installée. Rien n’a changé sur votre ordinateur.', {
    version,
  });
  logError({ source: t('mises à jour'), message });
  await dialogs.message(window, {
    kind: 'warning',
    title: t('Mise à jour d’Ostrel PDF'),
    message,
    detail: t('Réessayez plus tard, ou prévenez votre service informatique.'),
    buttons: [t('OK')],
  });
}
