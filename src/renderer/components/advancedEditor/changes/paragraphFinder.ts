// What a worker does to find paragraphs in a file.

import { occurrencesOf, type SoughtText } from '../../../../core/advancedEditor/changes/occurrences';
import { drawsImage } from '../../../../core/content/drawsImage';
import { isOwnStream } from '../../../../core/content/pageContent';
import { openPdf } from '../../../../core/pdf/openPdf';
import type { PDFPage } from '../../../../core/pdf/pdflib';
import { isVisible } from '../../../../core/text/fragmentStyle';
import { linesOfText } from '../../../../core/text/plainText';
import { readPageText } from '../../../../core/text/readPageText';
import { type TextBlock, textBlocks } from '../../../../core/text/textBlocks';

export interface SoughtFile {
  id: string;
  file: Blob;
  password: string | undefined;
}

export interface SoughtPage {
  pageIndex: number;
  /** What paragraphs say that were changed, by their keys. */
  texts?: Readonly<Record<string, string>>;
  /** Its invisible text no longer counts. */
  hiddenTextGone?: true | undefined;
}

export interface FoundOnPage {
  /** The paragraphs that hold the text. */
  blocks: readonly TextBlock[];
  /** How often the text stands on its picture, as far as that was recognised. */
  pictured: number;
  /** It shows something in which no text can be looked for. */
  unread: boolean;
}

/** What a letter reads whose font doesn't tell it. */
const UNKNOWN = '\ufffd';
const UNREAD: FoundOnPage = { blocks: [], pictured: 0, unread: true };

export function createParagraphFinder() {
  let opened: { id: string; pages: Promise<PDFPage[]> } | undefined;

  return {
    async find({ id, file, password }: SoughtFile, pages: readonly SoughtPage[], sought: SoughtText) {
      if (opened?.id !== id) opened = { id, pages: openPages(file, password) };
      const all = await opened.pages;
      const find = occurrencesOf(sought);
      return pages.map((page): FoundOnPage => {
        try {
          return findOn(all[page.pageIndex] as PDFPage, page, text => find(text).length);
        } catch {
          return UNREAD;
        }
      });
    },
  };
}

export type ParagraphFinder = ReturnType<typeof createParagraphFinder>;

const openPages = async (file: Blob, password: string | undefined) =>
  (await openPdf(new Uint8Array(await file.arrayBuffer()), password)).getPages();

function findOn(page: PDFPage, { texts = {}, hiddenTextGone }: SoughtPage, count: (text: string) => number) {
  const text = readPageText(page, isOwnStream);
  const { runs, allRuns, unreadable } = text;
  const blocks = textBlocks(text).filter(({ key, flowText }) => count(texts[key] ?? flowText) > 0);
  const hasHidden = !hiddenTextGone && allRuns.some(({ style }) => !isVisible(style));
  const pictured = hasHidden ? linesOfText({ ...text, runs: [] }).reduce((sum, line) => sum + count(line), 0) : 0;
  const isUnreadable = unreadable > 0 || runs.some(({ cells }) => cells.some(cell => cell.text.includes(UNKNOWN)));
  const unread = isUnreadable || (!runs.length && !hasHidden && drawsImage(page));
  return { blocks, pictured, unread };
}
