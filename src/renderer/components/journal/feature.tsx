/*
 * Registers the error log's command and dialog, joined by a slice that holds whether it is open.
 */
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { defineSlice } from '../../window/slices';
import { lateDialog } from '../kit/dialogs/lateDialog';

const ErrorLogDialog = lateDialog(() => import('./ErrorLogDialog'));

const journalUi = defineSlice({ open: false });

function ErrorLogHost() {
  const app = useAppWindow();
  const close = () => app.set(journalUi, { open: false });
  // Drawn only while open, so the dialog's state and its reading of the journal start afresh each
  // time.
  return useSlice(journalUi).open && <ErrorLogDialog journal={app.platform.stability.journal} onClose={close} />;
}

export const journalFeature: Feature = {
  commands: { errorLog: app => app.set(journalUi, { open: true }) },
  dialogs: { journal: ErrorLogHost },
};
