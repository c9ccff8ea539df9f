import { lazy } from 'react';
import { togglePanel } from '../../state/panels';
import type { Feature } from '../../window/feature';
import { BookmarksPanel } from './BookmarksPanel';
import { bookmarkFromSelection } from './newBookmarks';

export const linksFeature: Feature = {
  commands: { toggleBookmarks: app => togglePanel(app, 'bookmarks'), bookmarkFromSelection },
  layers: { link: lazy(() => import('./LinkLayer')) },
  // Not loaded on demand: the name that is typed right after Ctrl+B would be lost.
  panels: { bookmarks: BookmarksPanel },
};
