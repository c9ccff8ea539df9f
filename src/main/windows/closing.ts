import { t } from '../i18n';
import type { MessageBox } from '../shell/shell';
import { dependsOn, type Frame, type OpenWindows, onlyFollowers, type Tab } from './records';
import { activate, closeFrame, removeTab } from './showing';
import { titleOf } from './strip';
import { mayClose, type Unsaved, unsavedBox } from './unsaved';

/** The last tab takes its window along, without a second question. */
export async function closeTab(windows: OpenWindows, frame: Frame, tab: Tab) {
  const still = () => frame.tabs.filter(other => other === tab);
  const agreed = await mayClose(windows, frame, still, () => {
    activate(windows, frame, tab);
    return unsavedBox(
      t('Fermer sans enregistrer'),
      t('« {title} » contient des modifications non enregistrées. Fermer quand même ?', { title: titleOf(tab) }),
    );
  });
  if (agreed) removeTab(windows, frame, tab);
}

/** The user asked to close a window. */
export async function closeWindow(windows: OpenWindows, frame: Frame) {
  const agreed = await mayClose(
    windows,
    frame,
    () => frame.tabs,
    unsaved => {
      activate(windows, frame, unsaved[0]);
      return windowQuestion(windows, frame, unsaved);
    },
  );
  if (agreed) closeFrame(windows, frame);
}

function windowQuestion(windows: OpenWindows, frame: Frame, unsaved: Unsaved): MessageBox {
  const last = windows.frames.every(other => other === frame || dependsOn(other, frame));
  const x = last ? t('Quitter') : t('Fermer');
  const goOn = last ? t('Quitter sans enregistrer') : t('Fermer sans enregistrer');
  return unsavedBox(goOn, unsavedText(frame, unsaved, x));
}

function unsavedText({ tabs }: Frame, unsaved: Unsaved, x: string): string {
  const { length } = unsaved;
  if (length > 1) {
    return t('{length} documents contiennent des modifications non enregistrées. {x} quand même ?', { length, x });
  }
  if (tabs.length > 1) {
    const title = titleOf(unsaved[0]);
    return t('« {title} » contient des modifications non enregistrées. {x} quand même ?', { title, x });
  }
  return t('Le document contient des modifications non enregistrées. {x} quand même ?', { x });
}

/** Asks every window in turn; each may stay. Follow windows go with the documents that they follow. */
export async function closeAll(windows: OpenWindows) {
  for (const frame of [...windows.frames]) {
    if (windows.frames.includes(frame) && !onlyFollowers(frame)) await closeWindow(windows, frame);
  }
}
