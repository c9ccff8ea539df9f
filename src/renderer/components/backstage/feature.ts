import { lazy } from 'react';
import { backstage } from '../../state/frame';
import type { Feature } from '../../window/feature';
import { followRecentFiles } from './recentFiles';

export const backstageFeature: Feature = {
  commands: {
    options: app => app.set(backstage, { shown: { page: 'options' } }),
    about: app => app.set(backstage, { shown: { page: 'about' } }),
  },
  screens: { backstage: lazy(() => import('./Backstage')) },
  start: followRecentFiles,
};
