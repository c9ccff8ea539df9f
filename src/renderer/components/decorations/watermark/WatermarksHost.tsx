/*
 * Binds the watermark panel to the open document and reports in the status bar what was applied or
 * removed. Editing just opens the dialog through its state.
 */
import { t } from '../../../i18n';
import { watermarkDialog } from '../../../state/decorations/watermarkDialog';
import { documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { useAppWindow, useCommand, useSlice } from '../../../window/hooks';
import { setWatermark } from './setWatermark';
import { WatermarksPanel } from './WatermarksPanel';

/** The panel, for the document. */
export default function WatermarksHost() {
  const app = useAppWindow();
  const current = useSlice(documentState, ({ extras }) => extras.watermark);
  // When the command is disabled, the panel gets no onApply, and its buttons that would change the
  // document are disabled or hidden.
  const { enabled } = useCommand('watermark');
  return (
    <WatermarksPanel
      current={current}
      onApply={
        enabled
          ? watermark => {
              setWatermark(app, watermark);
              // A null watermark means removal, hence the two messages.
              setStatus(
                app,
                watermark ? t('Filigrane appliqué au document (Ctrl+Z pour annuler).') : t('Filigrane retiré.'),
              );
            }
          : undefined
      }
      onEdit={() => app.set(watermarkDialog, { isOpen: true })}
      onMessage={message => setStatus(app, message)}
    />
  );
}
