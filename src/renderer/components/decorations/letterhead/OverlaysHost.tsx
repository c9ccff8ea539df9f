/*
 * Shows the list or the dialog for one overlay, as `overlaysUi` says, and writes the outcome to
 * the document's extras. The list leads to the dialog by storing an index, and an index equal to
 * the length of the list stands for a new overlay.
 */
import { useCallback } from 'react';
import { type Overlay, overlaysOf, withOverlays } from '../../../../core/decorations/overlays';
import { documentOverlays } from '../../../state/decorations/decorations';
import { overlaysUi } from '../../../state/decorations/overlays';
import { documentState } from '../../../state/document/document';
import { lookAgain } from '../../../state/redaction/redactionTraces';
import { viewPosition } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { drawTarget } from './drawTarget';
import { OverlayDialog } from './OverlayDialog';
import { OverlayListDialog } from './OverlayListDialog';
import { takeModelProperties } from './takeModelProperties';
import { useLayerNames } from './useLayerNames';

export default function OverlaysHost() {
  const app = useAppWindow();
  const overlays = useSlice(documentOverlays);
  const opening = useSlice(overlaysUi, ui => ui.opening);
  const layerNames = useLayerNames();
  // Kept the same between renders because the dialog's preview effect depends on it.
  const targetPreview = useCallback((page: number) => drawTarget(app, page), [app]);
  if (!opening) return null;
  const close = () => app.set(overlaysUi, { opening: null });
  // Past the end of the list there is no overlay to look at, so adding from the list opens without
  // layer mode.
  const edit = (index: number) => app.set(overlaysUi, { opening: { index, layerMode: !!overlays[index]?.layer } });

  if (opening === 'list' && overlays.length > 0)
    return (
      <OverlayListDialog
        overlays={overlays}
        onEdit={edit}
        onRemove={index => replaceOverlay(app, index, null)}
        onAdd={() => edit(overlays.length)}
        onClose={close}
      />
    );
  // The list is asked for but empty: index 0 then finds no overlay, and the dialog starts a new
  // one.
  const { index, layerMode } = opening === 'list' ? { index: 0, layerMode: false } : opening;
  return (
    <OverlayDialog
      value={overlays[index] ?? null}
      layerMode={layerMode}
      layerNames={layerNames}
      pages={{ count: app.get(documentState).pages.length, current: app.get(viewPosition).current + 1 }}
      targetPreview={targetPreview}
      onApply={overlay => {
        // The overlay is stored first; taking the model's properties is not awaited, so the dialog
        // closes without waiting for it.
        replaceOverlay(app, index, overlay);
        if (overlay?.properties) void takeModelProperties(app, overlay);
      }}
      onClose={close}
    />
  );
}

/** At the end of the list it is a new one. */
function replaceOverlay(app: AppWindow, index: number, overlay: Overlay | null) {
  // Works on the extras handed to the updater, and `toSpliced` copies, so the old list stays
  // intact. With two overlays, index 1 and null drops the second, while index 2 with an overlay
  // appends it, as nothing is there to replace.
  app.doc.updateExtras(extras =>
    withOverlays(extras, overlaysOf(extras).toSpliced(index, 1, ...(overlay ? [overlay] : []))),
  );
  if (overlay) lookAgain(app);
}
