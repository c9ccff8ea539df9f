/*
 * Ties the visual comparison dialog to the current window, whose app serves both callbacks; the
 * comparison is started without awaiting it, so it goes on after the dialog has closed.
 */
import { useAppWindow } from '../../../window/hooks';
import type { PageDialogProps } from '../../kit/dialogs/whileOpen';
import { pickCompareReference } from '../pickCompareReference';
import { compareVisually } from './comparisonReports';
import { VisualCompareDialog } from './VisualCompareDialog';

export default function VisualCompareHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  return (
    <VisualCompareDialog
      onPick={() => pickCompareReference(app)}
      onRun={(reference, options) => void compareVisually(app, reference, options)}
      onClose={onClose}
    />
  );
}
