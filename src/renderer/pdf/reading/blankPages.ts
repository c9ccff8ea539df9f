// Finds the pages that show nothing, without holding up the window.
import type { PageRef } from '../../../core/document/pageRef';
import { pageViewFor } from '../editing/pageView';
import { isBlankPage } from '../ocr/recognize';
import { enginePage } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { readFragments } from './pageText';

/**
 * The numbers of the blank pages, from 1. A page that has a text, a comment, a field or an object is none, nor is one
 * that can't be drawn.
 */
export async function blankPages(
  pages: readonly PageRef[],
  source: (id: string) => DocumentSource | undefined,
  signal = new AbortController().signal,
  onPage: (done: number) => void = () => {},
): Promise<number[]> {
  const blank: number[] = [];
  for (const [index, page] of pages.entries()) {
    const file = source(page.sourceId);
    const isBlank = file && !hasAdditions(page) && (await showsNothing(page, file, signal).catch(() => false));
    signal.throwIfAborted();
    if (isBlank) blank.push(index + 1);
    onPage(index + 1);
  }
  return blank;
}

const hasAdditions = ({ annotations, objects, fields, newLinks, ocrWords, redactions }: PageRef) =>
  [annotations, objects, newLinks, ocrWords, redactions].some(list => list.length > 0) ||
  fields.some(({ deleted }) => !deleted);

async function showsNothing(page: PageRef, file: DocumentSource, signal: AbortSignal) {
  const view = await pageViewFor(page, file);
  const { visible } = await readFragments(await enginePage(view.pdf, view.pageIndex));
  if (visible.length > 0 || (await hasOwnAnnotations(page, file))) return false;
  return isBlankPage(view, signal);
}

/** Whether the page has comments or fields of its file that the user has not removed. */
async function hasOwnAnnotations({ pageIndex, takenComments = [], fields }: PageRef, { pdf }: DocumentSource) {
  const gone = new Set([
    ...takenComments.map(({ annotationId }) => annotationId),
    ...fields.map(({ origin }) => origin),
  ]);
  const own: { id: string; subtype: string }[] = await (await enginePage(pdf, pageIndex)).getAnnotations();
  return own.some(({ id, subtype }) => !['Link', 'Popup'].includes(subtype) && !gone.has(id));
}
