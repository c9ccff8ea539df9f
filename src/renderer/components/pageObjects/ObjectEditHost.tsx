import { lazy } from 'react';
import type { LayerProps } from '../../layers';
import { toolSettings } from '../../state/tools';
import { useSlice } from '../../window/hooks';

const ObjectEditLayer = lazy(() => import('./ObjectEditLayer'));

/** It comes and goes with its tool. */
export function ObjectEditHost(layer: LayerProps) {
  const isActive = useSlice(toolSettings, ({ tool }) => tool === 'editObject');
  return isActive && <ObjectEditLayer {...layer} />;
}
