import { Suspense } from 'react';
import { type LayerId, type LayerProps, PAGE_LAYERS } from '../../layers';
import { provided } from '../../window/feature';
import { useSlice } from '../../window/hooks';

/** What features lay over one page. Each layer decides whether it has anything to draw. */
export function PageLayers({ only, ...props }: LayerProps & { only?: readonly LayerId[] }) {
  const { layers } = useSlice(provided);
  return (only ?? PAGE_LAYERS).map(id => {
    const Layer = layers[id];
    return (
      Layer && (
        <Suspense key={id}>
          <Layer {...props} />
        </Suspense>
      )
    );
  });
}
