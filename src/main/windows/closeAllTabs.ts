import { t } from '../i18n';
import type { View } from '../shell/shell';
import { addTab } from './opening';
import { type OpenWindows, ownerOf } from './records';
import { activate, removeTab } from './showing';
import { titleOf } from './strip';
import { mayClose, titlesOf, type Unsaved, unsavedBox } from './unsaved';

/** Leaves the page's window with one empty tab. */
export async function closeAllTabs(windows: OpenWindows, page: View) {
  const frame = ownerOf(windows, page)?.frame;
  if (
    !frame ||
    !(await mayClose(windows, { frame, tabs: () => frame.tabs, question: unsaved => question(windows, unsaved) }))
  )
    return;
  const tabs = [...frame.tabs];
  if (!tabs.length) return;
  activate(windows, frame, addTab(windows, frame));
  for (const tab of tabs) removeTab(windows, frame, tab);
}

function question(windows: OpenWindows, unsaved: Unsaved) {
  const { length } = unsaved;
  const x =
    length > 1
      ? t('{length} documents contiennent', { length })
      : t('« {title} » contient', { title: titleOf(windows, unsaved[0]) });
  return unsavedBox(
    t('Tout fermer sans enregistrer'),
    t('{x} des modifications non enregistrées. Tout fermer quand même ?', { x }),
    titlesOf(windows, unsaved),
  );
}
