import type { TabsState } from '../../bridge/tabs';
import { defineSlice } from '../window/slices';
import { readStored, writeStored } from './storage';

/** As the core has last told it. */
export const tabsState = defineSlice<TabsState>({ tabs: [], windows: [] });

export const OPEN_MODE_KEY = 'quorvin-pdf.open-mode';

/** Where further documents open. */
export const loadOpenMode = () => (readStored(OPEN_MODE_KEY) === 'windows' ? 'windows' : 'tabs');
export const saveOpenMode = (mode: 'windows' | 'tabs') => writeStored(OPEN_MODE_KEY, mode);
