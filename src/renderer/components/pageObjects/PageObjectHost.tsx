/*
 * Loads the layer's code when the editObject tool is first active, so that pages shown before then
 * don't wait for it.
 */
import { lazy } from 'react';
import type { LayerProps } from '../../layers';
import { toolSettings } from '../../state/tools';
import { useSlice } from '../../window/hooks';

const PageObjectLayer = lazy(() => import('./PageObjectLayer'));

/** It comes and goes with its tool. */
export function PageObjectHost(layer: LayerProps) {
  const isActive = useSlice(toolSettings, ({ tool }) => tool === 'editObject');
  return isActive && <PageObjectLayer {...layer} />;
}
