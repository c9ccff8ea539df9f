import { type NumberedPage, printedNumbers } from '../../../../core/advancedEditor/layout/pageNumbers';
import type { PageRef } from '../../../../core/document/pageRef';
import { totalRotation } from '../../../../core/geometry/pageSize';
import { editOf, pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { sizeIn } from '../../../pdf/opening/source';
import { anchorPage } from '../../../state/advancedEditor/editorUi';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';

/** So far from the current page they are looked for: a title page has none. */
const AROUND = 2;

/** Whether the document numbers its pages itself, at their head or foot. */
export async function hasPrintedNumbers(app: AppWindow) {
  const { pages } = app.get(documentState);
  const at = pages.findIndex(({ id }) => id === app.get(anchorPage)?.id);
  const around = pages.slice(Math.max(0, at - AROUND), at + AROUND + 1);
  return printedNumbers(await Promise.all(around.map(page => readPage(app, page)))).some(Boolean);
}

async function readPage(app: AppWindow, page: PageRef): Promise<NumberedPage | undefined> {
  const source = app.get(sourceLookup)(page.sourceId);
  const size = sizeIn(source, page);
  if (!source || !size) return undefined;
  return {
    blocks: await pageTextBlocks(source, page.pageIndex),
    geom: { view: size.view, rotation: totalRotation(size, page.rotation) },
    textOf: block => editOf(page, block)?.text ?? block.flowText,
  };
}
