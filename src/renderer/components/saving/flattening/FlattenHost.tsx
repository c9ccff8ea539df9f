import { commentsUi } from '../../../state/comments/comments';
import { useAppWindow, useSlice } from '../../../window/hooks';
import type { PageDialogProps } from '../../kit/dialogs/whileOpen';
import { FlattenDialog } from './FlattenDialog';
import { saveFlattened } from './saveFlattened';

export default function FlattenHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const someUnseen = useSlice(commentsUi, ({ hidden, shownOnly }) => hidden || !!shownOnly);
  return <FlattenDialog someUnseen={someUnseen} onApply={choice => saveFlattened(app, choice)} onClose={onClose} />;
}
