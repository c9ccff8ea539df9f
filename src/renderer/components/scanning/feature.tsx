/*
 * Registers the scan commands and the dialog, which appears while scanUi is open; the dialog and
 * the scanning code are loaded when first needed.
 */
import { scanUi } from '../../state/ocr/scanDialog';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';

const ScanHost = lateDialog(() => import('./ScanHost'));

function Scan() {
  const { open } = useSlice(scanUi);
  return open && <ScanHost />;
}

/** Paper becomes pages. */
export const scanningFeature: Feature = {
  commands: {
    scan: app => app.set(scanUi, { open: true }),
    scanQuick: async app => (await import('./scanToPdf')).scanQuick(app),
  },
  dialogs: { scan: Scan },
};
