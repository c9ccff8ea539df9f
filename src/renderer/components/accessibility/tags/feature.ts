import { createElement, lazy } from 'react';
import type { LayerProps } from '../../../layers';
import { shownTag } from '../../../state/tags';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/lateDialog';

const TagHighlight = lazy(() => import('./TagHighlight'));

export const tagsFeature: Feature = {
  panels: { tags: lateDialog(() => import('./TagsPanel')) },
  layers: {
    tagHighlight: (layer: LayerProps) =>
      useSlice(shownTag, ({ pageId }) => pageId === layer.page.id) && createElement(TagHighlight, layer),
  },
};
