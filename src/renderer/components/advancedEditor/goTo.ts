import type { ExtraBox } from '../../../core/advancedEditor/additions/advancedExtras';
import { toPageRect } from '../../../core/advancedEditor/layout/boxObjects';
import { totalRotation } from '../../../core/geometry/pageSize';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { editBox, editOf } from '../../pdf/editing/pageEditing';
import { sizeIn } from '../../pdf/opening/source';
import { editorUi } from '../../state/advancedEditor/editorUi';
import { showInEditor } from '../../state/advancedEditor/editorView';
import { documentState, sourceLookup } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import { focusedElement } from '../kit/keys/focus';
import { openParagraph } from '../textEditing/openParagraph';

export function goPage(app: AppWindow, pageId: string) {
  app.set(editorUi, { pageId, box: null });
  showInEditor(app, pageId);
}

/** Opens a paragraph, with the caret at its end. */
export async function goParagraph(app: AppWindow, pageId: string, block: TextBlock) {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  if (!source) return;
  const edit = editOf(page, block);
  const box = edit && (await editBox(source, page.pageIndex, edit));
  app.set(editorUi, { pageId, box: null });
  showInEditor(app, pageId, box ?? block.bbox);
  // The text takes the focus of nobody who is busy in a pane.
  focusedElement()?.blur();
  openParagraph(app, pageId, block);
}

/** In page space; nothing once its page has gone. */
export function placeOfBox(app: AppWindow, { page: pageId, x, y, width, height }: ExtraBox) {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!size) return undefined;
  const geom = { view: size.view, rotation: totalRotation(size, page.rotation) };
  return toPageRect(geom, x, y, width, height);
}

export function goBox(app: AppWindow, box: ExtraBox) {
  app.set(editorUi, { pageId: box.page, box: box.id });
  const place = placeOfBox(app, box);
  if (place) showInEditor(app, box.page, place);
}
