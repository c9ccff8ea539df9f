import { t } from '../i18n';
import type { MessageBox } from '../shell/shell';
import type { Frame, OpenWindows, Tab } from './records';
import { titleOf } from './strip';

/** Tabs with unsaved changes, at least one. */
export type Unsaved = readonly [Tab, ...Tab[]];

/**
 * Whether tabs may close: asks about their unsaved changes, and about prints that would be lost. The program goes on
 * meanwhile, so the answer counts for the tabs that were named; one that has changed since is asked about too. False
 * also while the window's question is open.
 */
export async function mayClose(
  { shell, documentAbandoned, isPrinting }: OpenWindows,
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
    const [unsaved, unprinted] = [new Set<Tab>(), new Set<Tab>()];
    const agreed = async (box: MessageBox) => (await shell.dialogs.message(frame.win, box)) === 0;
    for (;;) {
      const [first, ...others] = tabs().filter(tab => tab.dirty && !unsaved.has(tab));
      const printing = tabs().find(tab => isPrinting(tab.view) && !unprinted.has(tab));
      if (first) {
        if (!(await agreed(question([first, ...others])))) return false;
        for (const tab of [first, ...others]) unsaved.add(tab);
      } else if (printing) {
        if (!(await agreed(printingBox(printing)))) return false;
        unprinted.add(printing);
      } else {
        for (const { view } of tabs()) documentAbandoned.emit(view);
        return true;
      }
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

const printingBox = (tab: Tab): MessageBox => ({
  kind: 'warning',
  title: t('Impression en cours'),
  message: t('« {title} » est en cours d’impression : si vous fermez maintenant, rien ne sera imprimé.', {
    title: titleOf(tab),
  }),
  buttons: [t('Fermer sans imprimer'), t('Annuler')],
  main: 1,
  cancel: 1,
});
