import { clamp } from '../../shared/clamp';
import { compact } from '../../shared/compact';
import { t } from '../i18n';
import type { Overlay, OverlayLayer } from './overlays';

/** An image that has become a template keeps its name. */
export const isFromImage = (name: string) => !/\.pdf$/i.test(name);

export const newLayer = (): OverlayLayer => ({
  name: t('Calque importé'),
  scale: 100,
  offset: [0, 0],
  rotation: 0,
  opacity: 1,
  keepLayers: true,
});

/** Both take percents; 0 stands for an empty field. */
export const layerScale = (percent: number) => (percent ? clamp(percent, 5, 400) : 100);
export const layerOpacity = (percent: number) => (percent ? clamp(percent, 5, 100) / 100 : 1);

/** What a dialog hands over: of choices that don't go together, only those that count are kept. */
export function settleOverlay({ once, fit, properties, layer, ...overlay }: Overlay): Overlay {
  const pageByPage = overlay.pageByPage && overlay.pageCount > 1;
  return compact({
    ...overlay,
    pageByPage,
    ...(pageByPage && once && { once }),
    ...(layer
      ? { layer: { ...layer, name: layer.name.trim() || newLayer().name } }
      : { ...(fit && { fit }), ...(properties && !isFromImage(overlay.name) && { properties }) }),
  });
}
