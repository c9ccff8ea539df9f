/*
 * Offers a command that opens the dialog for handwritten signatures. Command and component meet
 * only in the `open` flag of a slice, which the command sets and `onClose` clears.
 */
import type { Feature } from '../../../window/feature';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { defineSlice } from '../../../window/slices';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const HandwrittenHost = lateDialog(() => import('./HandwrittenHost'));

const handwrittenUi = defineSlice({ open: false });

function HandwrittenSignatures() {
  const app = useAppWindow();
  const { open } = useSlice(handwrittenUi);
  // While `open` is false the host is not mounted, so state held in it is gone at the next
  // opening.
  return open && <HandwrittenHost onClose={() => app.set(handwrittenUi, { open: false })} />;
}

export const handwrittenFeature: Feature = {
  commands: { manageSignatures: app => app.set(handwrittenUi, { open: true }) },
  dialogs: { handwrittenSignatures: HandwrittenSignatures },
};
