import './pageObjects.css';
import { Suspense } from 'react';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { EarlyPress } from '../kit/pageLayers/EarlyPress';
import { usePageFrame } from '../kit/pageLayers/pageFrame';
import { ObjectSurface } from './ObjectSurface';

/** The images and drawings of a page's own content, to be moved, changed and deleted where they stand. */
export default function ObjectEditLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  return (
    frame && (
      <Suspense fallback={<EarlyPress title={t('Lecture des images de la page…')} />}>
        <ObjectSurface frame={frame} />
      </Suspense>
    )
  );
}
