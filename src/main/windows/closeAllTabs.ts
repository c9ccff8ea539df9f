import { t } from '../i18n';
import type { View } from '../shell/shell';
import { addTab } from './opening';
import { type OpenWindows, ownerOf } from './records';
import { activate, removeTab } from './showing';
import { titleOf } from './strip';
import { mayClose, type Unsaved, unsavedBox } from './unsaved';

/** Leaves the page's window with one empty tab. */
export async function closeAllTabs(windows: OpenWindows, page: View) {
  const frame = ownerOf(windows, page)?.frame;
  if (!frame || !(await mayClose(windows, frame, () => frame.tabs, question))) return;
  const tabs = [...frame.tabs];
  if (!tabs.length) return;
  activate(windows, frame, addTab(windows, frame));
  for (const tab of tabs) removeTab(windows, frame, tab);
}

function question(unsaved: Unsaved) {
  const titles = unsaved.map(titleOf);
  const x =
    titles.length > 1
      ? t('{length} documents contiennent', { length: titles.length })
      : t('« {title} » contient', { title: titles[0] });
  return unsavedBox(
    t('Tout fermer sans enregistrer'),
    t('{x} des modifications non enregistrées. Tout fermer quand même ?', { x }),
    titles.join('\n'),
  );
}
