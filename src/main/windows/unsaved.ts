import { t } from '../i18n';
import type { MessageBox } from '../shell/shell';
import type { Frame, OpenWindows, Tab } from './records';

/** Tabs with unsaved changes, at least one. */
export type Unsaved = readonly [Tab, ...Tab[]];

/**
 * Whether tabs may close: asks about their unsaved changes. The program goes on meanwhile, so the answer counts for the
 * tabs that were named; one that has changed since is asked about too. False also while the window's question is open.
 */
export async function mayClose(
  { shell, documentAbandoned }: OpenWindows,
  frame: Frame,
  tabs: () => readonly Tab[],
  question: (unsaved: Unsaved) => MessageBox,
): Promise<boolean> {
  if (frame.asking) {
    frame.win.raise();
    return false;
  }
  frame.asking = true;
  try {
    const agreed = new Set<Tab>();
    for (;;) {
      const [first, ...others] = tabs().filter(tab => tab.dirty && !agreed.has(tab));
      if (!first) {
        for (const { view } of tabs()) documentAbandoned.emit(view);
        return true;
      }
      const box = question([first, ...others]);
      if ((await shell.dialogs.message(frame.win, box)) !== 0) return false;
      for (const tab of [first, ...others]) agreed.add(tab);
    }
  } finally {
    frame.asking = false;
  }
}

export const unsavedBox = (goOn: string, message: string, detail?: string): MessageBox => ({
  kind: 'warning',
  title: t('Modifications non enregistrées'),
  message,
  ...(detail && { detail }),
  buttons: [goOn, t('Annuler')],
  main: 1,
  cancel: 1,
});
