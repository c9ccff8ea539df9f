import { lazy } from 'react';
import type { LayerProps } from '../../layers';
import { documentState } from '../../state/document/document';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';

const PageDecorations = lazy(() => import('./PageDecorations'));

/** Most documents have none: what measures texts is not even loaded for them. */
const layerOf = (kind: 'headerFooter' | 'watermark') => (layer: LayerProps) =>
  useSlice(documentState, ({ extras }) => !!extras[kind]) && <PageDecorations {...layer} kind={kind} />;

export const decorationsFeature: Feature = {
  layers: { watermark: layerOf('watermark'), headerFooter: layerOf('headerFooter') },
};
