import { backstage, openOptions } from '../../state/frame/frame';
import type { Feature } from '../../window/feature';
import { Backstage } from './Backstage';
import { followRecentFiles } from './recentFiles';

export const backstageFeature: Feature = {
  commands: {
    options: app => openOptions(app),
    about: app => app.set(backstage, { shown: { page: 'about' } }),
  },
  // Not loaded on demand: the key tips need its entries as soon as it opens.
  screens: { backstage: Backstage },
  start: followRecentFiles,
};
