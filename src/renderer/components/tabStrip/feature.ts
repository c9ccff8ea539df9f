import { allOff } from '../../../shared/signal';
import { tabsState } from '../../state/frame/tabs';
import type { Feature } from '../../window/feature';
import { followTabDrags } from './tabDrags';

export const tabsFeature: Feature = {
  commands: {
    closeAllTabs: ({ platform }) => platform.tabs.closeAll(),
    windowsCascade: ({ platform }) => platform.tabs.arrange('cascade'),
    windowsTileH: ({ platform }) => platform.tabs.arrange('tileH'),
    windowsTileV: ({ platform }) => platform.tabs.arrange('tileV'),
  },

  start(app) {
    const { tabs } = app.platform;
    // The tabs may have changed since the page asked for its first picture.
    tabs.list().then(
      state => app.set(tabsState, state),
      () => undefined, // the next change brings the list
    );
    return allOff(
      tabs.onChange(state => app.set(tabsState, state)),
      followTabDrags(app),
    );
  },
};
