/*
 * Contributes the quick access dialog: the host draws it while the `dialog` field of
 * `quickAccessUi` holds a mode, and closing sets that field to null, which removes it.
 */
import { quickAccessUi } from '../../state/frame/quickAccess';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';

const QuickAccessDialog = lateDialog(() => import('./QuickAccessDialog'));

function QuickAccessHost() {
  const app = useAppWindow();
  const mode = useSlice(quickAccessUi, ui => ui.dialog);
  return mode && <QuickAccessDialog initialMode={mode} onClose={() => app.set(quickAccessUi, { dialog: null })} />;
}

export const titleBarFeature: Feature = { dialogs: { quickAccess: QuickAccessHost } };
