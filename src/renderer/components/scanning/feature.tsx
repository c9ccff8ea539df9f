import { lazy } from 'react';
import { loadScanSettings, scanUi } from '../../state/ocr/scanning';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { canAppend } from './canAppend';

const ScanHost = lazy(() => import('./ScanHost'));

function Scan() {
  const { open } = useSlice(scanUi);
  return open && <ScanHost />;
}

/** Paper becomes pages. */
export const scanningFeature: Feature = {
  commands: {
    scan: app => app.set(scanUi, { open: true }),
    async scanQuick(app) {
      const settings = loadScanSettings();
      const target = app.get(canAppend) ? settings.target : 'new';
      await (await import('./scanToPdf')).scanToPdf(app, { ...settings, target });
    },
  },
  dialogs: { scan: Scan },
};
