/*
 * Binds the watermark dialog to the open document: the value comes from the document's extras,
 * applying goes through setWatermark, and closing only marks the dialog as not open in the window
 * state.
 */
import { watermarkDialog } from '../../../state/decorations/watermarkDialog';
import { documentState } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { useDocumentPages } from '../useDocumentPages';
import { setWatermark } from './setWatermark';
import { WatermarkDialog } from './WatermarkDialog';

/** The dialog, for the document. */
export default function WatermarkHost() {
  const app = useAppWindow();
  return (
    <WatermarkDialog
      value={useSlice(documentState, ({ extras }) => extras.watermark)}
      preview={useDocumentPages('watermark')}
      onApply={watermark => setWatermark(app, watermark)}
      onClose={() => app.set(watermarkDialog, { isOpen: false })}
    />
  );
}
