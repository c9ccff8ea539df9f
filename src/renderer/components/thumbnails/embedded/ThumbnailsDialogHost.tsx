import { documentState } from '../../../state/document/document';
import { embeddedThumbnails } from '../../../state/pages/embeddedThumbnails';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { chooseThumbnails } from './chooseThumbnails';
import { ThumbnailsDialog } from './ThumbnailsDialog';

export default function ThumbnailsDialogHost({ count }: { count: number }) {
  const app = useAppWindow();
  const current = useSlice(documentState, ({ extras }) => extras.thumbnails ?? 'keep');
  const close = () => app.set(embeddedThumbnails, { count: null });
  return (
    <ThumbnailsDialog
      current={current}
      embeddedCount={count}
      onApply={mode => {
        close();
        chooseThumbnails(app, mode);
      }}
      onClose={close}
    />
  );
}
