import { t } from '../i18n';
import { allTabs, frontFrame, type OpenWindows } from './records';
import { whenVisible } from './showing';

/** Files that could not be opened, each with a sentence that names it. */
export function notOpened(windows: OpenWindows, sentences: readonly string[]) {
  windows.notOpened.push(...sentences);
  tellNotOpened(windows);
}

/** One box names them all, over the tab that the user sees, once nothing more is on its way. What comes late follows. */
export function tellNotOpened(windows: OpenWindows) {
  const frame = frontFrame(windows);
  const isNoTime = windows.telling || allTabs(windows).some(({ tab }) => !tab.ready);
  if (!windows.notOpened.length || !frame || isNoTime) return;
  const message = [...new Set(windows.notOpened.splice(0))].join('\n');
  windows.telling = whenVisible(frame)
    .then(() =>
      windows.shell.dialogs.message(frame.win.alive ? frame.win : null, {
        kind: 'error',
        title: t('Ouverture impossible'),
        message,
        buttons: [t('OK')],
      }),
    )
    .then(() => {
      windows.telling = undefined;
      tellNotOpened(windows);
    });
}
