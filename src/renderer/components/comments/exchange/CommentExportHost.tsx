/*
 * Connects the export dialog to the window: both counts come from slices, so they follow the
 * document while the dialog is open. The export's promise is not awaited, so closing doesn't wait
 * for the file.
 */
import { redactedComments } from '../../../state/comments/comments';
import { pageCounts } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import type { PageDialogProps } from '../../kit/dialogs/whileOpen';
import { CommentExportDialog } from './CommentExportDialog';
import { exportCommentsAs } from './exportComments';

export default function CommentExportHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const { commentCount } = useSlice(pageCounts);
  return (
    <CommentExportDialog
      count={commentCount}
      redactedCount={useSlice(redactedComments)}
      onExport={format => void exportCommentsAs(app, format)}
      onClose={onClose}
    />
  );
}
