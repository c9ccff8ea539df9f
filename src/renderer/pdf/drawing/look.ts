import { useMemo } from 'react';
import { type Accessibility, type PageColors, pageColorsOf, useAccessibility } from '../../state/accessibility';
import { useLayersVersion } from '../../state/viewer/layerVersion';
import { DEFAULT_RENDER_PREFS, type RenderPrefs, useRenderPrefs } from '../../state/viewer/renderPrefs';

/** How pages are drawn on the screen. Plain data: two looks with the same JSON give the same picture. */
export interface Look {
  prefs: RenderPrefs;
  /** Absent for those of the document. */
  colors?: PageColors & Pick<Accessibility, 'scope'>;
  layersVersion: number;
}

export const PLAIN_LOOK: Look = { prefs: DEFAULT_RENDER_PREFS, layersVersion: 0 };

/** How pages are drawn: the same object until a picture would be another. */
export function useLook(): Look {
  const settings = useAccessibility();
  const colors = useMemo(() => pageColorsOf(settings), [settings]);
  const key = JSON.stringify({
    prefs: useRenderPrefs(),
    colors: colors && { ...colors, scope: settings.scope },
    layersVersion: useLayersVersion(),
  } satisfies Look);
  return useMemo(() => JSON.parse(key), [key]);
}
