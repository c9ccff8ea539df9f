/*
 * Plugs the comparison into the window: a command toggles its panel, and the highlights on the
 * pages are rendered only while that panel is open, both components loading lazily.
 */
import { createElement, lazy } from 'react';
import { panelState, togglePanel } from '../../state/frame/panels';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';

const Marks = lazy(() => import('./CompareHighlightLayer'));

export const comparisonFeature: Feature = {
  commands: { compare: app => togglePanel(app, 'compare') },
  layers: {
    compareHighlight: layer => useSlice(panelState, ({ open }) => open === 'compare') && createElement(Marks, layer),
  },
  panels: { compare: lazy(() => import('./ComparePanel')) },
};
