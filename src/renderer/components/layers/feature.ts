import { lazy } from 'react';
import type { Feature } from '../../window/feature';

export const layersFeature: Feature = {
  panels: { layers: lazy(() => import('./LayersPanel')) },
};
