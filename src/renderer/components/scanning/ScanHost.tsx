/*
 * Connects the scan dialog to the window: its state, its scanners and the scan itself.
 */
import { scanUi } from '../../state/ocr/scanDialog';
import { useAppWindow, useSlice } from '../../window/hooks';
import { canAppend } from './canAppend';
import { ScanDialog } from './ScanDialog';

export default function ScanHost() {
  const app = useAppWindow();
  const hasDoc = useSlice(canAppend);
  const close = () => app.set(scanUi, { open: false });
  return (
    <ScanDialog
      hasDoc={hasDoc}
      devices={app.platform.scanner.devices}
      onScan={async settings => {
        // Closes before the scanning code is loaded, so the dialog is gone while the scan runs.
        close();
        await (await import('./scanToPdf')).scanToPdf(app, settings);
      }}
      onClose={close}
    />
  );
}
