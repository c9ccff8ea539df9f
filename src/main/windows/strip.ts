import type { TabsState } from '../../bridge/tabs';
import { t } from '../i18n';
import { tellPage } from '../shell/serve';
import { type Frame, followersOf, type OpenWindows, type Tab } from './records';

export const titleOf = (tab: Tab) => (tab.hasDoc ? tab.title : (tab.errand?.name ?? tab.lost ?? t('Accueil')));

/** Where several windows show one document, each has its number. */
export function shownTitle(windows: OpenWindows, tab: Tab): string {
  if (!tab.hasDoc) return titleOf(tab);
  if (tab.follows) return `${tab.title}:${tab.copy}`;
  return followersOf(windows, tab).length ? `${tab.title}:1` : tab.title;
}

/** For the page of one tab: whenever that is seen, it is the active one. */
export const stateOf = (windows: OpenWindows, frame: Frame, own = frame.active): TabsState => ({
  tabs: frame.tabs.map(tab => ({
    id: tab.id,
    title: shownTitle(windows, tab),
    dirty: tab.dirty,
    hasDoc: tab.hasDoc || !!tab.errand || !!tab.lost,
    active: tab === own,
    ...(tab.isInBatch && { isInBatch: true }),
  })),
  windows: windows.frames.map(other => ({
    id: other.id,
    title: other.active ? shownTitle(windows, other.active) : t('Accueil'),
    tabCount: other.tabs.length,
    current: other === frame,
  })),
});

function windowTitle(windows: OpenWindows, { active }: Frame): string {
  if (!active?.hasDoc) return t('Ostrel PDF');
  return t('{x}{title} — Ostrel PDF', { x: active.dirty ? '• ' : '', title: shownTitle(windows, active) });
}

/** After any change of a tab or a window: every tab strip also lists the other windows. */
export function refresh(windows: OpenWindows) {
  for (const frame of windows.frames) {
    frame.win.setTitle(windowTitle(windows, frame));
    for (const tab of frame.tabs) tellPage(tab.view, 'onTabsChanged', stateOf(windows, frame, tab));
  }
}
