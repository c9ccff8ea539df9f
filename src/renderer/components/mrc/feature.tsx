/*
 * Opens the MRC dialog by a flag in `mrcUi` and loads both the dialog and the conversion on
 * demand.
 */
import { mrcUi } from '../../state/mrc';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';

/**
 * The module has a named export, which is wrapped here as `default`.
 */
const MrcDialog = lateDialog(async () => ({ default: (await import('./MrcDialog')).MrcDialog }));

function MrcHost() {
  const app = useAppWindow();
  // While closed, the dialog is not mounted, so its options start afresh at the next opening.
  if (!useSlice(mrcUi).open) return null;
  return (
    <MrcDialog
      onConvert={async options => (await import('./exportMrc')).exportMrc(app, options)}
      onClose={() => app.set(mrcUi, { open: false })}
    />
  );
}

/** Compact copies of scans. */
export const mrcFeature: Feature = {
  commands: { exportMrc: app => app.set(mrcUi, { open: true }) },
  dialogs: { mrc: MrcHost },
};
