import { searchFor } from '../../state/search';
import type { Feature } from '../../window/feature';
import { SearchHighlightLayer } from './SearchHighlightLayer';
import { SearchPanel } from './SearchPanel';

export const searchFeature: Feature = {
  commands: { find: app => searchFor(app) },
  layers: { searchHighlight: SearchHighlightLayer },
  // Not loaded on demand: what is typed right after Ctrl+F would be lost.
  panels: { search: SearchPanel },
};
