import { documentState } from '../../state/document';
import { viewPosition } from '../../state/viewer';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';
import { viewerCommands } from './commands';
import { ZoomToHost } from './ZoomToDialog';

export const viewerFeature: Feature = {
  tools: ['hand', 'zoom', 'zoomDrag'],
  commands: viewerCommands,
  dialogs: { zoomTo: ZoomToHost },
  start: app =>
    watch(
      app,
      documentState,
      ({ pages }) => Math.max(pages.length - 1, 0),
      last => app.set(viewPosition, { current: Math.min(app.get(viewPosition).current, last) }),
    ),
};
