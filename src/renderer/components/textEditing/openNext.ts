import { pageTextBlocks } from '../../pdf/pageEditing';
import { documentState, sourceLookup } from '../../state/document';
import { textEditing } from '../../state/textEditing';
import { finishTyping } from '../../state/typing';
import type { AppWindow } from '../../window/appWindow';
import { focusViewer } from '../viewer/viewerKeys';
import { openParagraph } from './openParagraph';

/** The paragraph after the one that is being typed, or before it. At either end of the page the typing ends. */
export async function openNext(app: AppWindow, step: 1 | -1) {
  const { typed } = app.get(textEditing);
  if (!typed) return;
  const { pageId, block } = typed;
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const blocks = source ? await pageTextBlocks(source, page.pageIndex) : [];
  // Something else has been opened meanwhile.
  if (app.get(textEditing).typed?.block !== block) return;
  const next = blocks[blocks.findIndex(({ key }) => key === block.key) + step];
  if (next) return openParagraph(app, pageId, next);
  finishTyping(app);
  focusViewer();
}
