import type { TabsState } from '../../bridge/tabs';
import { defineSlice } from '../window/slices';
import { readStored } from './storage';

/** As the core has last told it. */
export const tabsState = defineSlice<TabsState>({ tabs: [], windows: [] });

/** Where further documents open. */
export const loadOpenMode = () => (readStored('quorvin-pdf.open-mode') === 'windows' ? 'windows' : 'tabs');
