import { t } from '../i18n';
import { allTabs, frontFrame, type OpenWindows } from './records';
import { whenVisible } from './showing';

/** Files that could not be opened, each with a sentence that names it. */
export function notOpened(windows: OpenWindows, sentences: readonly string[]) {
  windows.notOpened.push(...sentences);
  tellNotOpened(windows);
}

/** One box names them all, over the tab that the user sees, once nothing more is on its way. */
export function tellNotOpened(windows: OpenWindows) {
  const frame = frontFrame(windows);
  if (!windows.notOpened.length || !frame || allTabs(windows).some(({ tab }) => !tab.ready)) return;
  const message = [...new Set(windows.notOpened.splice(0))].join('\n');
  void whenVisible(frame).then(() =>
    windows.shell.dialogs.message(frame.win.alive ? frame.win : null, {
      kind: 'error',
      title: t('Ouverture impossible'),
      message,
      buttons: [t('OK')],
    }),
  );
}
