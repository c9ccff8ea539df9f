import type { Feature } from '../../window/feature';
import { followKeyboard } from './keyboard';

export const frameFeature: Feature = {
  commands: {
    quit: ({ platform }) => platform.quit(),
    closeAllTabs: ({ platform }) => platform.tabs.closeAll(),
    windowsCascade: ({ platform }) => platform.tabs.arrange('cascade'),
    windowsTileH: ({ platform }) => platform.tabs.arrange('tileH'),
    windowsTileV: ({ platform }) => platform.tabs.arrange('tileV'),
  },
  start: followKeyboard,
};
