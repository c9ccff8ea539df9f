import { useAppWindow } from '../../../window/hooks';
import type { PageDialogProps } from '../../pages/whileOpen';
import { FlattenDialog } from './FlattenDialog';
import { saveFlattened } from './saveFlattened';

export default function FlattenHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  return <FlattenDialog onApply={choice => saveFlattened(app, choice)} onClose={onClose} />;
}
