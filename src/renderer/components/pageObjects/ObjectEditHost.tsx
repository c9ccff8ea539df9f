/*
 * Mounts the object editing layer only while its tool is chosen, loading its code on first use,
 * with EarlyPress in its place until the layer is ready.
 */
import { lazy, Suspense } from 'react';
import type { LayerProps } from '../../layers';
import { toolSettings } from '../../state/tools';
import { useSlice } from '../../window/hooks';
import { EarlyPress } from '../kit/pageLayers/EarlyPress';

const ObjectEditLayer = lazy(() => import('./ObjectEditLayer'));

/** The layer comes and goes with its tool. */
export function ObjectEditHost(layer: LayerProps) {
  const isActive = useSlice(toolSettings, ({ tool }) => tool === 'editObject');
  return (
    isActive && (
      <Suspense fallback={<EarlyPress />}>
        <ObjectEditLayer {...layer} />
      </Suspense>
    )
  );
}
