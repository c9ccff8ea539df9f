import { isLayerStream, isOwnStream } from '../content/pageContent';
import { asStream, entryAt, itemsAt, setEntry } from '../pdf/objects';
import type { PDFObject, PDFPage, PDFRef } from '../pdf/pdflib';
import { type Letters, noteRemoved } from '../redaction/fonts/forgetLetters';
import type { ShownItem } from '../text/pageText';
import { salvagePageText } from '../text/readPageText';
import { rewriteWithout } from '../text/rewriting/removeLetters';
import { setPageContent } from '../text/rewriting/rewriteContent';
import { shownItems } from '../text/shownItems';
import { findFinal } from './finalContent';
import type { VerdictOf } from './settledGroups';

/**
 * Takes the letters of hidden layers out of a page's content as redaction does: what follows them in the same line
 * stays in its place, and fonts forget them. False when the page can't be read well enough for that.
 */
export async function removeHiddenLetters(page: PDFPage, verdictOf: VerdictOf, removed: Letters): Promise<boolean> {
  await page.doc.flush();
  const text = salvagePageText(page, isOwnStream);
  const resources = text.streams.get('')?.resources;
  const letters = new Set<ShownItem>();
  for (const index of findFinal(text.ops, resources, verdictOf).inside) {
    for (const item of text.opText.get(index)?.items ?? []) if (typeof item !== 'number') letters.add(item);
  }
  noteRemoved(removed, text, letters);
  if (text.doubts.size || letters.size === 0) return false;

  const entries = itemsAt(page.node, 'Contents');
  const content = rewriteWithout(page, text, letters);
  await setPageContent(page, content, text.depth);
  const own = itemsAt(page.node, 'Contents')[0] as PDFRef;
  setEntry(page.node, 'Contents', entries);
  replaceOwnContent(page, own);
  return true;
}

/** The fonts of a page forget the letters of content that it has lost. */
export function noteLostLetters(page: PDFPage, lost: Uint8Array, removed: Letters) {
  if (lost.length === 0) return;
  const contents = entryAt(page.node, 'Contents');
  setEntry(page.node, 'Contents', page.doc.context.stream(lost));
  const text = salvagePageText(page);
  setEntry(page.node, 'Contents', contents);
  noteRemoved(removed, text, new Set(Array.from(shownItems(text), ([letter]) => letter)));
}

export function replaceOwnContent(page: PDFPage, content: PDFRef) {
  const entries = itemsAt(page.node, 'Contents');
  const isAdded = (entry: PDFObject) => {
    const stream = asStream(page.node.context.lookup(entry));
    return stream !== undefined && isLayerStream(stream);
  };
  const first = entries.findIndex(entry => !isAdded(entry));
  const [before, after] = [entries.slice(0, first), entries.slice(first).filter(isAdded)];
  setEntry(page.node, 'Contents', before.length + after.length ? [...before, content, ...after] : content);
}
