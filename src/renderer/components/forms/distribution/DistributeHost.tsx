/*
 * Starts the dialog from the send button already there and puts a confirmed choice into the
 * document, closing first without waiting for that work.
 */
import { useAppWindow } from '../../../window/hooks';
import type { PageDialogProps } from '../../kit/dialogs/whileOpen';
import { DistributeDialog } from './DistributeDialog';
import { presentChoice, putSendButton } from './sendButton';

export default function DistributeHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  return (
    <DistributeDialog
      present={presentChoice(app)}
      onApply={choice => {
        onClose();
        return putSendButton(app, choice);
      }}
      onClose={onClose}
    />
  );
}
