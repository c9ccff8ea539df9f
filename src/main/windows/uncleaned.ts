import { t } from '../i18n';
import { tellPage } from '../shell/serve';
import type { Frame, OpenWindows, Tab } from './records';
import { activate } from './showing';
import { titleOf } from './strip';

const CLEAN = 0;
const GO_ON = 1;

/** Redacted documents may still tell of what is gone: whether they may close like that. One that is to be cleaned stays. */
export async function maySkipCleaning(windows: OpenWindows, frame: Frame, redacted: readonly Tab[]): Promise<boolean> {
  const [first] = redacted;
  if (!first) return true;
  if (frame.active !== first) activate(windows, frame, first);
  if (windows.focused !== frame) frame.win.raise();
  const hint = t(
    'D’autres informations peuvent encore révéler ce qui a été caviardé : propriétés et métadonnées, signets, commentaires, pièces jointes, calques masqués. « Nettoyer le document » les retire et enregistre une copie.',
  );
  const answer = await windows.shell.dialogs.message(frame.win, {
    kind: 'question',
    title: t('Fermer un document caviardé'),
    message:
      redacted.length > 1
        ? t('{length} documents ont été caviardés, mais pas encore nettoyés.', { length: redacted.length })
        : t('Ce document a été caviardé, mais pas encore nettoyé.'),
    detail: redacted.length > 1 ? `${hint}\n\n${redacted.map(tab => titleOf(windows, tab)).join('\n')}` : hint,
    buttons: [t('Nettoyer le document…'), t('Fermer sans nettoyer'), t('Annuler')],
  });
  if (answer === CLEAN) tellPage(first.view, 'onRunCommand', 'sanitize');
  return answer === GO_ON;
}
