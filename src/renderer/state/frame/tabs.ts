import type { TabsState } from '../../../bridge/tabs';
import { defineSlice, derive } from '../../window/slices';
import { readStored, writeStored } from '../storage/storage';

/** As the core has last told it. */
export const tabsState = defineSlice<TabsState>({ tabs: [], windows: [] });

/** The only tab of the only window: it never closes by itself. */
export const isAlone = derive(
  ({ get }) => [get(tabsState)],
  ({ tabs, windows }) => tabs.length <= 1 && windows.length <= 1,
);

export const OPEN_MODE_KEY = 'quorvin-pdf.open-mode';

/** Where further documents open. */
export const loadOpenMode = () => (readStored(OPEN_MODE_KEY) === 'windows' ? 'windows' : 'tabs');
export const saveOpenMode = (mode: 'windows' | 'tabs') => writeStored(OPEN_MODE_KEY, mode);
