import { documentState } from '../../state/document';
import { deselectEverything, selection } from '../../state/selection';
import type { Feature } from '../../window/feature';

export const selectionFeature: Feature = {
  commands: {
    selectAll: app => app.set(selection, { pages: new Set(app.get(documentState).pages.map(({ id }) => id)) }),
    deselectAll: deselectEverything,
  },
};
