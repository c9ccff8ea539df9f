import { allOff } from '../../../shared/signal';
import { docBars, reading } from '../../state/frame/frame';
import { followOtherRibbons, ribbonMode, ribbonTab } from '../../state/frame/ribbon';
import { toolSettings } from '../../state/tools';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';
import { isTextTool, TEXT_TAB } from './buildRibbonTabs';

export const ribbonFeature: Feature = {
  // What else hides the ribbon goes first.
  commands: {
    toggleRibbon(app) {
      if (app.get(reading).readingMode) app.set(reading, { readingMode: false });
      else if (app.get(docBars).hidden) app.set(docBars, { hidden: null });
      else app.set(ribbonMode, { mode: app.get(ribbonMode).mode === 'full' ? 'collapsed' : 'full' });
    },
    hideRibbon(app) {
      if (app.get(reading).readingMode) app.set(reading, { readingMode: false });
      else app.set(ribbonMode, { mode: app.get(ribbonMode).mode === 'hidden' ? 'full' : 'hidden' });
    },
  },

  start: app =>
    allOff(
      followOtherRibbons(app),
      watch(
        app,
        toolSettings,
        ({ tool }) => tool,
        tool => isTextTool(tool) && app.set(ribbonTab, { active: TEXT_TAB.id }),
      ),
    ),
};
