// What the worker of comparisons does. It keeps the words of the pages that it has compared last.
import { compareTexts } from '../../../core/comparison/compareTexts';
import type { CompareOptions, CompareOutcome } from '../../../core/comparison/difference';
import type { MarkedZones } from '../../../core/comparison/markedWords';
import { type EngineText, wordsOfItems } from '../../../core/comparison/reading/itemWords';
import type { PageWords } from '../../../core/comparison/reading/pageWords';
import { readPageWords } from '../../../core/comparison/reading/readPageWords';
import { createTextDigests } from '../../../core/comparison/reading/textDigest';
import { createVocabulary } from '../../../core/comparison/reading/vocabulary';
import { openPdf } from '../../../core/pdf/openPdf';
import type { PDFPage } from '../../../core/pdf/pdflib';
import { packList } from '../../../shared/packedList';

/** A page is known by a key of its own. */
export interface PageToRead {
  key: string;
  pageIndex: number;
}

/** An error loses its class on its way to the page. */
export type Opened = { pageCount: number } | { locked: string } | { unreadable: string };

export type SentOutcome = Omit<CompareOutcome, 'differences'> & { differences: Uint8Array[] };

export function createComparer() {
  const vocabulary = createVocabulary();
  const read = new Map<string, PageWords>();
  /** Many pages of two versions are the same: these are read once. */
  const byDigest = new Map<string, PageWords>();
  const files = new Map<string, { pages: readonly PDFPage[]; digestOf(page: PDFPage): string }>();

  return {
    /** Under a name, until it is closed. */
    async open(name: string, file: Blob, password?: string): Promise<Opened> {
      try {
        const doc = await openPdf(new Uint8Array(await file.arrayBuffer()), password);
        files.set(name, { pages: doc.getPages(), digestOf: createTextDigests() });
        return { pageCount: doc.getPageCount() };
      } catch (error) {
        const { name, message } = error as Error;
        return ['PasswordError', 'CertificateError'].includes(name) ? { locked: message } : { unreadable: message };
      }
    },

    async close(name: string) {
      files.delete(name);
    },

    async read(name: string, pages: readonly PageToRead[]) {
      const file = files.get(name);
      for (const { key, pageIndex } of pages) {
        const page = file?.pages[pageIndex];
        if (!page || !file) throw new Error(`page ${pageIndex} of ${name} is missing`);
        const digest = file.digestOf(page);
        const words = byDigest.get(digest) ?? readPageWords(page, vocabulary);
        byDigest.set(digest, words);
        read.set(key, words);
      }
    },

    /** What the rendering engine has read. */
    async take(pages: readonly (EngineText & { key: string })[]) {
      for (const { key, ...page } of pages) read.set(key, wordsOfItems(page, vocabulary));
    },

    /** All pages must have been read. Those of earlier comparisons are forgotten. */
    async compare(
      older: readonly string[],
      newer: readonly string[],
      options: CompareOptions,
      zones: MarkedZones = new Map(),
    ): Promise<SentOutcome> {
      const needed = new Set([...older, ...newer]);
      for (const key of read.keys()) if (!needed.has(key)) read.delete(key);
      const kept = new Set(read.values());
      for (const [digest, words] of byDigest) if (!kept.has(words)) byDigest.delete(digest);
      const [a, b] = [older, newer].map(keys => keys.map(key => read.get(key) as PageWords)) as [
        PageWords[],
        PageWords[],
      ];
      const outcome = compareTexts(a, b, vocabulary, options, zones);
      return { ...outcome, differences: packList(outcome.differences) };
    },
  };
}

export type Comparer = ReturnType<typeof createComparer>;
