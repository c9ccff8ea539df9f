import { useAppWindow } from '../../window/hooks';
import type { PageDialogProps } from '../kit/whileOpen';
import { OptimizeDialog } from './OptimizeDialog';
import { saveReduced } from './saveReduced';

export default function OptimizeHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  return <OptimizeDialog onApply={choice => saveReduced(app, choice)} onClose={onClose} />;
}
