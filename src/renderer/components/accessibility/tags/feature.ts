import { createElement, lazy } from 'react';
import type { LayerProps } from '../../../layers';
import { togglePanel } from '../../../state/frame/panels';
import { shownTag } from '../../../state/tags';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const TagHighlight = lazy(() => import('./TagHighlight'));

export const tagsFeature: Feature = {
  commands: { tagsPanel: app => togglePanel(app, 'tags') },
  panels: { tags: lateDialog(() => import('./TagsPanel')) },
  layers: {
    tagHighlight: (layer: LayerProps) =>
      useSlice(shownTag, ({ pageId }) => pageId === layer.page.id) && createElement(TagHighlight, layer),
  },
};
