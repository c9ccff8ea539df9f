import { allOff } from '../../../shared/signal';
import { onPageTrouble } from '../../pdf/editing/pageTrouble';
import { documentState } from '../../state/document/document';
import { setNotice } from '../../state/frame/status';
import { viewDialogs, viewPosition } from '../../state/viewer/viewer';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { watch } from '../../window/slices';
import { pageNumberOf } from '../actions/followTarget';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { viewerCommands } from './commands';

const ZoomToHost = lateDialog(() => import('./ZoomToDialog'));

export const viewerFeature: Feature = {
  tools: ['hand', 'zoom', 'zoomDrag'],
  commands: viewerCommands,
  dialogs: { zoomTo: () => useSlice(viewDialogs, open => open.zoomTo) && <ZoomToHost /> },
  start: app =>
    allOff(
      watch(
        app,
        documentState,
        ({ pages }) => Math.max(pages.length - 1, 0),
        last => app.set(viewPosition, { current: Math.min(app.get(viewPosition).current, last) }),
      ),
      onPageTrouble((sourceId, pageIndex, sentence) => {
        const number = pageNumberOf(app, sourceId, pageIndex);
        if (number) setNotice(app, sentence(number));
      }),
    ),
};
