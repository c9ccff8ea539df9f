import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { selectOnPage } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';

/** What is typed and formatted from now on is in the box, and no longer in a paragraph. */
export function selectBox(app: AppWindow, box: Pick<ExtraBox, 'id' | 'page'> | null) {
  if (!box) return app.set(editorUi, { box: null });
  if (app.get(editorUi).box !== box.id) app.set(editorUi, { cell: null });
  selectOnPage(app, 'textBlock', null);
  app.set(editorUi, { box: box.id, pageId: box.page });
}
