import { documentState } from '../../state/document';
import { deselectEverything, selection } from '../../state/selection';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';

export const selectionFeature: Feature = {
  commands: {
    selectAll: app => app.set(selection, { pages: new Set(app.get(documentState).pages.map(({ id }) => id)) }),
    deselectAll: deselectEverything,
  },
  // Pages that leave the document leave the selection.
  start: app =>
    watch(
      app,
      documentState,
      state => state.pages,
      pages => {
        const selected = app.get(selection).pages;
        const staying = pages.flatMap(({ id }) => (selected.has(id) ? id : []));
        if (staying.length < selected.size) app.set(selection, { pages: new Set(staying) });
      },
    ),
};
