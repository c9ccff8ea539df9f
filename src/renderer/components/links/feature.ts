import { lazy } from 'react';
import { togglePanel } from '../../state/panels';
import type { Feature } from '../../window/feature';
import { bookmarkFromSelection } from './newBookmarks';

export const linksFeature: Feature = {
  commands: { toggleBookmarks: app => togglePanel(app, 'bookmarks'), bookmarkFromSelection },
  layers: { link: lazy(() => import('./LinkLayer')) },
  panels: { bookmarks: lazy(() => import('./BookmarksPanel')) },
};
