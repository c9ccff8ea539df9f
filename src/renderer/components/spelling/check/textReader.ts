// What a worker does to read the texts of a file whose words are to be checked.

import { drawsImage } from '../../../../core/content/drawsImage';
import { isOwnStream } from '../../../../core/content/pageContent';
import type { PDFPage } from '../../../../core/pdf/pdflib';
import { wordsOf } from '../../../../core/spelling/words';
import { pagesOfFile } from '../../../../core/text/pagesOfFile';
import { readPageText } from '../../../../core/text/readPageText';
import { type TextBlock, textBlocks } from '../../../../core/text/textBlocks';
import { isUnreadableText } from '../../../../core/text/unreadableText';

export interface PageToRead {
  pageIndex: number;
  /** What paragraphs say that were changed, by their keys. */
  texts: Readonly<Record<string, string>>;
}

export interface ReadTexts {
  /** How many paragraphs there are. */
  count: number;
  /** Those with one of the words that were asked for, by their ranks. */
  blocks: readonly (readonly [rank: number, block: TextBlock])[];
  /** It shows something whose words can't be checked. */
  unread: boolean;
}

interface Paragraph {
  block: TextBlock;
  words: ReadonlySet<string>;
}

/** For one file at a time. */
export function createTextReader() {
  let pages: readonly PDFPage[] = [];
  /** Of the pages that were read last. */
  let latest: { paragraphs: readonly Paragraph[]; unread: boolean }[] = [];

  return {
    /** The pages of one that only the rendering engine can read count as unread. */
    async open(file: Blob, password: string | undefined) {
      pages = await pagesOfFile(file, password);
    },

    /** Each word of these pages once. */
    async words(wanted: readonly PageToRead[]): Promise<string[]> {
      latest = wanted.map(page => {
        try {
          return readOne(pages[page.pageIndex] as PDFPage, page);
        } catch {
          return { paragraphs: [], unread: true };
        }
      });
      return [...new Set(latest.flatMap(({ paragraphs }) => paragraphs.flatMap(({ words }) => [...words])))];
    },

    /** The paragraphs of the same pages that have one of these words. */
    async holding(wrong: ReadonlySet<string>): Promise<ReadTexts[]> {
      return latest.map(({ paragraphs, unread }) => ({
        count: paragraphs.length,
        blocks: paragraphs.flatMap(({ block, words }, rank) =>
          [...words].some(word => wrong.has(word)) ? [[rank, block]] : [],
        ),
        unread,
      }));
    },
  };
}

export type TextReader = ReturnType<typeof createTextReader>;

function readOne(page: PDFPage, { texts }: PageToRead) {
  const read = readPageText(page, isOwnStream);
  const all = textBlocks(read);
  const readable = all.filter(({ key, flowText }) => key in texts || !isUnreadableText(flowText));
  const paragraphs = readable.flatMap(block => {
    const text = texts[block.key] ?? block.flowText;
    return text.trim() ? [{ block, words: new Set(wordsOf(text).map(({ word }) => word)) }] : [];
  });
  const isPicture = !all.length && drawsImage(page);
  return { paragraphs, unread: readable.length < all.length || isPicture };
}
