import { togglePanel } from '../../state/frame/panels';
import { embeddedThumbnails } from '../../state/pages/embeddedThumbnails';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { ThumbnailsHost } from './ThumbnailsHost';

const ThumbnailsDialogHost = lateDialog(() => import('./embedded/ThumbnailsDialogHost'));

function EmbeddedThumbnails() {
  const { count } = useSlice(embeddedThumbnails);
  return count !== null && <ThumbnailsDialogHost count={count} />;
}

export const thumbnailsFeature: Feature = {
  commands: {
    togglePages: app => togglePanel(app, 'pages'),
    thumbnails: async app => (await import('./embedded/openThumbnails')).openThumbnails(app),
  },
  panels: { pages: ThumbnailsHost },
  dialogs: { thumbnails: EmbeddedThumbnails },
};
