/*
 * Ties the dialog to the window: closing it sets the `autoFillDialog` slice to not open.
 */
import { autoFillDialog } from '../../../state/forms/formSettings';
import { useAppWindow } from '../../../window/hooks';
import { AutoFillDialog } from './AutoFillDialog';

export default function AutoFillHost() {
  const app = useAppWindow();
  return <AutoFillDialog onClose={() => app.set(autoFillDialog, { open: false })} />;
}
