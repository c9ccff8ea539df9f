import type { TabsState } from '../../bridge/tabs';
import { folderApart } from '../../core/tabs/folderApart';
import { compact } from '../../shared/compact';
import { t } from '../i18n';
import { tellPage } from '../shell/serve';
import { type Frame, followersOf, type OpenWindows, type Tab } from './records';

/** Where several windows show one document, each has its number. */
function shownTitle(windows: OpenWindows, tab: Tab): string {
  if (!tab.hasDoc) return tab.errand?.name ?? tab.lost ?? t('Accueil');
  if (tab.follows) return `${tab.title}:${tab.copy}`;
  return followersOf(windows, tab).length ? `${tab.title}:1` : tab.title;
}

/** For a document that has the name of another one: the end of its folder. */
function shownFolder({ frames }: OpenWindows, tab: Tab): string | undefined {
  if (!tab.hasDoc || !tab.location) return undefined;
  const alike = frames
    .flatMap(({ tabs }) => tabs)
    .flatMap(other =>
      other !== tab && other.hasDoc && !other.follows && other.title === tab.title ? (other.location ?? '') : [],
    );
  return alike.length ? folderApart(tab.location, alike) : undefined;
}

/** How the user tells it from all others. */
export function titleOf(windows: OpenWindows, tab: Tab): string {
  const folder = shownFolder(windows, tab);
  return shownTitle(windows, tab) + (folder ? ` (${folder})` : '');
}

/** For the page of one tab: whenever that is seen, it is the active one. */
export const stateOf = (windows: OpenWindows, frame: Frame, own = frame.active): TabsState => ({
  tabs: frame.tabs.map(tab => ({
    id: tab.id,
    title: shownTitle(windows, tab),
    ...compact({ folder: shownFolder(windows, tab) }),
    dirty: tab.dirty,
    hasDoc: tab.hasDoc || !!tab.errand || !!tab.lost,
    active: tab === own,
    ...(tab.isInBatch && { isInBatch: true }),
  })),
  windows: windows.frames.map(other => ({
    id: other.id,
    title: other.active ? titleOf(windows, other.active) : t('Accueil'),
    tabCount: other.tabs.length,
    current: other === frame,
  })),
});

function windowTitle(windows: OpenWindows, { active }: Frame): string {
  if (!active?.hasDoc) return t('Ostrel PDF');
  return t('{x}{title} — Ostrel PDF', { x: active.dirty ? '• ' : '', title: titleOf(windows, active) });
}

/** After any change of a tab or a window: every tab strip also lists the other windows. */
export function refresh(windows: OpenWindows) {
  for (const frame of windows.frames) {
    frame.win.setTitle(windowTitle(windows, frame));
    for (const tab of frame.tabs) tellPage(tab.view, 'onTabsChanged', stateOf(windows, frame, tab));
  }
}
