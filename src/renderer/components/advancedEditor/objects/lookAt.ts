/*
 * Gathers for one page what is needed to place a box on it: the size of the turned sheet, the
 * rectangles of its paragraphs and the band of it that is in sight. Page coordinates go through
 * displayTransform at scale 1, so that all results share the sheet's points.
 */
import { transformRect } from '../../../../core/geometry/geometry';
import { displaySize, displayTransform } from '../../../../core/geometry/pageSize';
import { editOf, knownEditBox } from '../../../pdf/editing/pageEditing';
import { sizeIn } from '../../../pdf/opening/source';
import { laidOutPages } from '../../../state/advancedEditor/editorUi';
import { editorView } from '../../../state/advancedEditor/editorView';
import { paragraphsOf, readParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { sourceLookup } from '../../../state/document/document';
import { chosenParagraph, textEditing } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { roughBox } from '../../textEditing/textPlace';

/** What lies on a page, and from where to where one sees it; all in display points. */
export function lookAt(app: AppWindow, pageId: string) {
  const pages = app.get(laidOutPages);
  // An unknown id gives index -1, hence no page and no size, and the answer is undefined.
  const index = pages.findIndex(({ id }) => id === pageId);
  const page = pages[index];
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!size) return undefined;
  const sheet = displaySize(size, page.rotation);
  const toSheet = displayTransform(size, page.rotation, 1);
  const chosen = app.get(chosenParagraph);
  const { typed } = app.get(textEditing);
  const texts = (paragraphsOf(app.get(readParagraphs), page) ?? []).map(block => {
    const isTyped = typed?.pageId === pageId && typed.block.key === block.key;
    // While a paragraph is typed, its newest edit is in the typing history, not yet in the page.
    const edit = isTyped ? typed.history.present.edit : editOf(page, block);
    const isChosen = chosen?.pageId === pageId && chosen.block.key === block.key;
    return { isChosen, rect: transformRect(toSheet, (edit && knownEditBox(edit)) ?? roughBox(block, edit)) };
  });
  const { area } = app.get(editorView);
  const seen = area && [area, ...area.others].find(part => part.index === index);
  // The band is in fractions of the height: 0.25 to 0.75 of an 800 point sheet gives 200 to 600. A
  // page out of sight counts as seen whole.
  const [, from, , to] = seen?.area ?? [0, 0, 1, 1];
  return { sheet, texts, from: from * sheet.height, to: to * sheet.height };
}
