import { commentsUi, redactedComments } from '../../../state/comments/comments';
import { documentState, pageCounts } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import type { PageDialogProps } from '../../kit/dialogs/whileOpen';
import { CommentSummaryDialog } from './CommentSummaryDialog';
import { exportSummary, pagesRefusal } from './exportSummary';

export default function SummaryHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  return (
    <CommentSummaryDialog
      count={useSlice(pageCounts).commentCount}
      redactedCount={useSlice(redactedComments)}
      shownCount={useSlice(commentsUi).listed?.length ?? null}
      pageCount={useSlice(documentState).pages.length}
      pagesRefusal={useSlice(pagesRefusal)}
      onExport={(format, sortBy, choices) => exportSummary(app, format, sortBy, choices)}
      onClose={onClose}
    />
  );
}
