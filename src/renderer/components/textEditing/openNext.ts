import { pageTextBlocks } from '../../pdf/editing/pageEditing';
import { sourceLookup } from '../../state/document/document';
import { readingOf, scannedBlocks, scannedPages } from '../../state/ocr/scannedPages';
import { textEditing } from '../../state/typing/textEditing';
import { finishTyping } from '../../state/typing/typing';
import { displayPages } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { focusViewer } from '../kit/keys/viewerKeys';
import { openParagraph, openScanned } from './openParagraph';

/** The paragraph after the one that is being typed, or before it. At either end of the page the typing ends. */
export async function openNext(app: AppWindow, step: 1 | -1) {
  const { typed } = app.get(textEditing);
  if (!typed) return;
  const { pageId, block } = typed;
  const page = app.get(displayPages).find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const real = source ? await pageTextBlocks(source, page.pageIndex) : [];
  // Something else has been opened meanwhile.
  if (app.get(textEditing).typed?.block !== block) return;
  const scanned = page ? scannedBlocks(page, readingOf(app.get(scannedPages), page), real) : [];
  const open = [
    ...real.map(other => ({ key: other.key, open: () => openParagraph(app, pageId, other) })),
    ...scanned.map(other => ({ key: other.block.key, open: () => openScanned(app, pageId, other) })),
  ];
  // One that was deleted would come back by being opened.
  const deleted = new Set(page?.textEdits.flatMap(({ id, text }) => (text === '' && id !== block.key ? id : [])));
  const there = open.filter(({ key }) => !deleted.has(key));
  const next = there[there.findIndex(({ key }) => key === block.key) + step];
  if (next) return next.open();
  finishTyping(app);
  focusViewer();
}
