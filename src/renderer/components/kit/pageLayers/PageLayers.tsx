import './PageLayers.css';
import { Suspense } from 'react';
import { type LayerId, type LayerProps, PAGE_LAYERS, THUMBNAIL_LAYERS } from '../../../layers';
import { makesSomething, toolSettings } from '../../../state/tools';
import { provided } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { EarlyPress } from './EarlyPress';

/** What features lay over one page. Each layer decides whether it has anything to draw. */
export function PageLayers({ only, ...props }: LayerProps & { only?: readonly LayerId[] }) {
  const { layers } = useSlice(provided);
  const keepsPress = useSlice(toolSettings, makesSomething) && !props.minor;
  return (only ?? PAGE_LAYERS).map(id => {
    const Layer = layers[id];
    return (
      Layer && (
        <Suspense key={id} fallback={keepsPress && <EarlyPress />}>
          <Layer {...props} />
        </Suspense>
      )
    );
  });
}

/** What belongs to any picture of a page. Nothing of it can be reached. */
export const StillLayers = (layer: LayerProps) => (
  <div inert className="still-layers">
    <PageLayers {...layer} minor only={THUMBNAIL_LAYERS} />
  </div>
);
