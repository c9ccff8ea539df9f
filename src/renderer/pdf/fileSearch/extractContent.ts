// What a search needs to know of a file. It runs in a worker: a page would be held up.

import { t } from '../../../core/i18n';
import { openPdf } from '../../../core/pdf/openPdf';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import type { IndexedContent } from '../../../core/search/embeddedIndex';
import type { IndexContentFlags } from '../../../core/search/indexedKinds';
import { readBesidePages, textOfPage } from '../../../core/search/readContent';
import { nextTask } from '../workers/nextTask';

/** A few kilobytes can unfold to any text: no document of an office has as many letters. */
const MOST_LETTERS = 50_000_000;

export type OnPage = (done: number, count: number) => void;

/** Between two looks at what the worker is told. */
const LONGEST_WORK_MS = 50;

export const extractIndexedContent = async (
  bytes: Uint8Array,
  kinds: IndexContentFlags,
  signal?: AbortSignal,
  onPage?: OnPage,
): Promise<IndexedContent> => readContent(await openPdf(bytes), kinds, signal, onPage);

/**
 * `onPage` hears of the pages that are done, and how many there are. It fails when none of the pages can be read; a
 * single one that can't is empty.
 */
export async function readContent(
  doc: PDFDocument,
  kinds: IndexContentFlags,
  signal?: AbortSignal,
  onPage?: OnPage,
): Promise<IndexedContent> {
  const count = doc.getPageCount();
  const pages: string[] = [];
  const failures: unknown[] = [];
  let letters = 0;
  let pausedAt = performance.now();
  for (const page of doc.getPages()) {
    if (performance.now() - pausedAt > LONGEST_WORK_MS) {
      await nextTask();
      pausedAt = performance.now();
    }
    if (signal?.aborted) throw new DOMException(t('Indexation arrêtée'), 'AbortError');
    onPage?.(pages.length, count);
    let text = '';
    try {
      text = textOfPage(page);
    } catch (error) {
      failures.push(error);
    }
    letters += text.length;
    if (letters > MOST_LETTERS) throw new Error(t('ce fichier a trop de texte pour être cherché'));
    pages.push(text);
  }
  if (count > 0 && failures.length === count) throw failures[0];
  onPage?.(count, count);
  return { pages, ...readBesidePages(doc, kinds) };
}
