import { t } from '../i18n';
import type { MessageBox } from '../shell/shell';
import { dependsOn, type Frame, type OpenWindows, onlyFollowers, type Tab, type TabPlace } from './records';
import { activate, closeFrame, removeTab } from './showing';
import { titleOf } from './strip';
import { mayClose, titlesOf, type Unsaved, unsavedBox } from './unsaved';

/** The last tab takes its window along, without a second question. */
export async function closeTab(windows: OpenWindows, frame: Frame, tab: Tab) {
  const agreed = await mayClose(windows, {
    frame,
    tabs: () => frame.tabs.filter(other => other === tab),
    question() {
      activate(windows, frame, tab);
      return unsavedBox(
        t('Fermer sans enregistrer'),
        t('« {title} » contient des modifications non enregistrées. Fermer quand même ?', {
          title: titleOf(windows, tab),
        }),
      );
    },
  });
  if (agreed) removeTab(windows, frame, tab);
}

/** The user closes a document from its page. A tab without neighbours stays, and true asks the page to empty it. */
export async function closeDocument(windows: OpenWindows, { frame, tab }: TabPlace): Promise<boolean> {
  const pageStays = () => frame.tabs.length === 1 && tab.hasDoc;
  const agreed = await mayClose(windows, {
    frame,
    tabs: () => frame.tabs.filter(other => other === tab),
    question: () => ({
      kind: 'question',
      title: t('Fermer le document'),
      message: t('Voulez-vous enregistrer les modifications de « {title} » avant de fermer ?', {
        title: titleOf(windows, tab),
      }),
      buttons: [t('Enregistrer'), t('Ne pas enregistrer'), t('Annuler')],
    }),
    pageStays: pageStays(),
  });
  if (!agreed || pageStays()) return agreed;
  removeTab(windows, frame, tab);
  return false;
}

/** The user asked to close a window. Answers with its tabs if it has. */
export async function closeWindow(windows: OpenWindows, frame: Frame): Promise<readonly Tab[] | undefined> {
  const agreed = await mayClose(windows, {
    frame,
    tabs: () => frame.tabs,
    question(unsaved) {
      activate(windows, frame, unsaved[0]);
      // Another window may cover what the question is about.
      if (windows.focused !== frame) frame.win.raise();
      return windowQuestion(windows, frame, unsaved);
    },
  });
  if (!agreed) return undefined;
  const tabs = [...frame.tabs];
  closeFrame(windows, frame);
  return tabs;
}

function windowQuestion(windows: OpenWindows, frame: Frame, unsaved: Unsaved): MessageBox {
  const last = windows.frames.every(other => other === frame || dependsOn(other, frame));
  const x = last ? t('Quitter') : t('Fermer');
  const goOn = last ? t('Quitter sans enregistrer') : t('Fermer sans enregistrer');
  return unsavedBox(
    goOn,
    unsavedText(windows, frame, unsaved, x),
    unsaved.length > 1 ? titlesOf(windows, unsaved) : undefined,
  );
}

function unsavedText(windows: OpenWindows, { tabs }: Frame, unsaved: Unsaved, x: string): string {
  const { length } = unsaved;
  if (length > 1) {
    return t('{length} documents contiennent des modifications non enregistrées. {x} quand même ?', { length, x });
  }
  if (tabs.length > 1) {
    const title = titleOf(windows, unsaved[0]);
    return t('« {title} » contient des modifications non enregistrées. {x} quand même ?', { title, x });
  }
  return t('Le document contient des modifications non enregistrées. {x} quand même ?', { x });
}

/**
 * Asks every window in turn, until one stays: those with unsaved changes first, so that after « Annuler » the others are
 * still there. Follow windows go with the documents that they follow. Answers with the paths of the documents that were
 * open in those that have closed: some get theirs only by the question.
 */
export async function closeAll(windows: OpenWindows): Promise<string[]> {
  const documents: string[] = [];
  const isUnsaved = ({ tabs }: Frame) => Number(tabs.some(({ dirty }) => dirty));
  for (const frame of windows.frames.toSorted((one, other) => isUnsaved(other) - isUnsaved(one))) {
    if (!windows.frames.includes(frame) || onlyFollowers(frame)) continue;
    const closed = await closeWindow(windows, frame);
    if (!closed) break;
    documents.push(...closed.flatMap(({ hasDoc, location }) => (hasDoc && location) || []));
  }
  return documents;
}
