import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { documentState } from '../document/document';
import type { ViewerHandle } from '../viewer/viewer';

/** The pages of the advanced editor, while they are shown. */
export const editorView = defineSlice({ handle: null as ViewerHandle | null });

/** Once the view has the pages that it is to show. */
export function showEditorPage(app: AppWindow, pageId: string) {
  setTimeout(() => {
    const index = app.get(documentState).pages.findIndex(({ id }) => id === pageId);
    if (index >= 0) app.get(editorView).handle?.showPage(index, null, true);
  });
}
