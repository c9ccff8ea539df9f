/*
 * Ties the reduction dialog to its window: one answer saves a reduced copy, the other opens the
 * batch dialog. That one is told just the level, the full choice having been stored beforehand.
 */
import { batchDialog } from '../../state/batch/batchDialog';
import { useAppWindow } from '../../window/hooks';
import type { PageDialogProps } from '../kit/dialogs/whileOpen';
import { OptimizeDialog } from './OptimizeDialog';
import { saveReduced } from './saveReduced';

export default function OptimizeHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  return (
    <OptimizeDialog
      onApply={choice => saveReduced(app, choice)}
      onMany={({ level }) => app.set(batchDialog, { open: true, optimize: level })}
      onClose={onClose}
    />
  );
}
