import { lazy } from 'react';
import { searchFor } from '../../state/search';
import type { Feature } from '../../window/feature';
import { SearchHighlightLayer } from './SearchHighlightLayer';

export const searchFeature: Feature = {
  commands: { find: app => searchFor(app) },
  layers: { searchHighlight: SearchHighlightLayer },
  panels: { search: lazy(() => import('./SearchPanel')) },
};
