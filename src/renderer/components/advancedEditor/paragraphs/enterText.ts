import { anchorPage } from '../../../state/advancedEditor/editorUi';
import { editorView } from '../../../state/advancedEditor/editorView';
import { documentState } from '../../../state/document/document';
import { chosenParagraph } from '../../../state/typing/textEditing';
import { isSeen } from '../../../state/viewer/showRect';
import type { AppWindow } from '../../../window/appWindow';
import { selectTyped } from '../../textEditing/typeParagraph';
import { goParagraph } from '../goTo';
import { textsOf } from './goOn';

/** From the pages into their text, by the keyboard: to the paragraph that one has left, else to the first in view. */
export async function enterText(app: AppWindow) {
  const anchor = app.get(anchorPage);
  const left = app.get(chosenParagraph);
  if (left && left.pageId === anchor?.id) return goParagraph(app, left.pageId, left.block);
  const { pages } = app.get(documentState);
  for (const page of anchor ? pages.slice(pages.indexOf(anchor)) : []) {
    const texts = await textsOf(app, page);
    const { area } = app.get(editorView);
    const first = texts.find(({ bbox }) => isSeen(app, area, page, pages.indexOf(page), bbox)) ?? texts[0];
    if (!first) continue;
    await goParagraph(app, page.id, first);
    return selectTyped(app, [0, 0]);
  }
}
