import { batchDialog } from '../../state/batch/batchDialog';
import { isProvided } from '../../window/dispatch';
import { useAppWindow } from '../../window/hooks';
import type { PageDialogProps } from '../kit/whileOpen';
import { OptimizeDialog } from './OptimizeDialog';
import { saveReduced } from './saveReduced';

export default function OptimizeHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  return (
    <OptimizeDialog
      onApply={choice => saveReduced(app, choice)}
      onMany={
        isProvided(app, 'batch') ? ({ level }) => app.set(batchDialog, { open: true, optimize: level }) : undefined
      }
      onClose={onClose}
    />
  );
}
