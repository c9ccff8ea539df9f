// What a worker does to read the texts of a file whose words are to be checked.

import { drawsImage } from '../../../../core/content/drawsImage';
import { isOwnStream } from '../../../../core/content/pageContent';
import type { Rect } from '../../../../core/geometry/geometry';
import { withBlackBoxes } from '../../../../core/pageObjects/blackBoxes';
import type { PDFPage } from '../../../../core/pdf/pdflib';
import { type WordSpan, wordsOf } from '../../../../core/spelling/words';
import { type TextBlock, textBlocks } from '../../../../core/text/lines/textBlocks';
import { pagesOfFile } from '../../../../core/text/pagesOfFile';
import { readPageText } from '../../../../core/text/readPageText';
import { isUnreadableText } from '../../../../core/text/unreadableText';

export interface PageToRead {
  pageIndex: number;
  /** What paragraphs say that were changed, by their keys. */
  texts: Readonly<Record<string, string>>;
}

export interface ReadTexts {
  /** How many paragraphs there are. */
  count: number;
  /** The texts with one of the words that were asked for. */
  found: readonly FoundText[];
  /** The page shows something whose words can't be checked. */
  unread: boolean;
}

export interface FoundText {
  /** Among the paragraphs of its page. */
  rank: number;
  key: string;
  text: string;
  rect: Rect;
  /** The paragraph as JSON: as an object, it would cost the page a hundred times as much to take over. */
  block: string;
}

interface Paragraph {
  block: TextBlock;
  text: string;
  words: readonly WordSpan[];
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
      const all = new Set<string>();
      for (const { paragraphs } of latest)
        for (const { words } of paragraphs) for (const { word } of words) all.add(word);
      return [...all];
    },

    /** The paragraphs of the same pages that have one of these words. */
    async holding(wrong: ReadonlySet<string>): Promise<ReadTexts[]> {
      return latest.map(({ paragraphs, unread }) => ({
        count: paragraphs.length,
        found: paragraphs.flatMap(({ block, text, words }, rank) => {
          if (!words.some(({ word }) => wrong.has(word))) return [];
          return [{ rank, key: block.key, text, rect: block.bbox, block: JSON.stringify(block) }];
        }),
        unread,
      }));
    },
  };
}

export type TextReader = ReturnType<typeof createTextReader>;

function readOne(page: PDFPage, { texts }: PageToRead) {
  const read = withBlackBoxes(readPageText(page, isOwnStream));
  const all = textBlocks(read);
  const readable = all.filter(({ key, flowText }) => key in texts || !isUnreadableText(flowText));
  const paragraphs = readable.flatMap(block => {
    const text = texts[block.key] ?? block.flowText;
    return text.trim() ? [{ block, text, words: wordsOf(text) }] : [];
  });
  const isPicture = !all.length && drawsImage(page);
  return { paragraphs, unread: readable.length < all.length || isPicture };
}
