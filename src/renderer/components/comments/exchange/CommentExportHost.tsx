import { pageCounts } from '../../../state/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import type { PageDialogProps } from '../../pages/whileOpen';
import { CommentExportDialog } from './CommentExportDialog';
import { exportCommentsAs } from './exportComments';

export default function CommentExportHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const { commentCount } = useSlice(pageCounts);
  return (
    <CommentExportDialog
      count={commentCount}
      onExport={format => void exportCommentsAs(app, format)}
      onClose={onClose}
    />
  );
}
