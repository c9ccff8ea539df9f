/*
 * Connects overlays to the window: the commands only set `overlaysUi`, and the dialog entry reacts
 * to that state. The components behind the dialog and the page layer are imported on demand.
 */
import { lazy } from 'react';
import type { LayerProps } from '../../../layers';
import { documentOverlays, shownOverlays } from '../../../state/decorations/decorations';
import { overlaysUi } from '../../../state/decorations/overlays';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const LetterheadLayer = lazy(() => import('./LetterheadLayer'));
const OverlaysHost = lateDialog(() => import('./OverlaysHost'));

/**
 * The page layer is rendered only if some overlay lies in front of the content. Importing a page
 * opens at the index past the last overlay, which means a new one.
 */
export const letterheadFeature: Feature = {
  commands: {
    overlay: app => app.set(overlaysUi, { opening: 'list' }),
    importPageLayer: app =>
      app.set(overlaysUi, { opening: { index: app.get(documentOverlays).length, layerMode: true } }),
  },
  dialogs: { overlays: () => useSlice(overlaysUi, ui => !!ui.opening) && <OverlaysHost /> },
  layers: {
    letterhead: (layer: LayerProps) =>
      useSlice(shownOverlays, overlays => overlays.some(({ behind }) => !behind)) && <LetterheadLayer {...layer} />,
  },
};
