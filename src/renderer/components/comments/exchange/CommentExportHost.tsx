import { pageCounts } from '../../../state/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { CommentExportDialog } from './CommentExportDialog';
import { exportCommentsAs } from './exportComments';

export default function CommentExportHost({ onClose }: { onClose(): void }) {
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
