// What a worker does to find paragraphs in a file.

import {
  occurrencesOf,
  type Parted,
  partsOf,
  type SoughtText,
} from '../../../../core/advancedEditor/changes/occurrences';
import { drawsImage } from '../../../../core/content/drawsImage';
import { isOwnStream } from '../../../../core/content/pageContent';
import { withBlackBoxes } from '../../../../core/pageObjects/blackBoxes';
import type { PDFPage } from '../../../../core/pdf/pdflib';
import { isVisible } from '../../../../core/text/fragmentStyle';
import { type TextBlock, textBlocks } from '../../../../core/text/lines/textBlocks';
import { pagesOfFile } from '../../../../core/text/pagesOfFile';
import { linesOfText } from '../../../../core/text/plainText';
import { readPageText } from '../../../../core/text/readPageText';
import { isUnreadableText } from '../../../../core/text/unreadableText';

export interface SoughtPage {
  pageIndex: number;
  /** What paragraphs say that were changed, by their keys. */
  texts?: Readonly<Record<string, string>>;
  /** The invisible text of the page no longer counts. */
  hiddenTextGone?: true | undefined;
}

export interface FoundOnPage {
  /** The paragraphs that hold the text. */
  blocks: readonly TextBlock[];
  /** How often the text stands on its picture, as far as that was recognised. */
  pictured: number;
  /** With which parts of the text its paragraphs end and begin. */
  parted: Parted;
  /** The page shows something in which no text can be looked for. */
  unread: boolean;
}

/** Formulas have such, and nobody looks for them. */
const A_FEW_SIGNS = 8;
const UNREAD: FoundOnPage = { blocks: [], pictured: 0, parted: { ends: [], begins: [] }, unread: true };

/** For one file at a time. */
export function createParagraphFinder() {
  let pages: readonly PDFPage[] = [];

  return {
    /** The pages of one that only the rendering engine can read count as unread. */
    async open(file: Blob, password: string | undefined) {
      pages = await pagesOfFile(file, password);
    },

    async find(wanted: readonly SoughtPage[], sought: SoughtText) {
      const find = occurrencesOf(sought);
      const parts = partsOf(sought);
      return wanted.map((page): FoundOnPage => {
        try {
          return findOn(pages[page.pageIndex] as PDFPage, page, text => find(text).length, parts);
        } catch {
          return UNREAD;
        }
      });
    },
  };
}

export type ParagraphFinder = ReturnType<typeof createParagraphFinder>;

function findOn(
  page: PDFPage,
  { texts = {}, hiddenTextGone }: SoughtPage,
  count: (text: string) => number,
  parts: ReturnType<typeof partsOf>,
) {
  const text = withBlackBoxes(readPageText(page, isOwnStream));
  const { runs, allRuns, unreadable } = text;
  const all = textBlocks(text);
  const blocks = all.filter(({ key, flowText }) => count(texts[key] ?? flowText) > 0);
  const hasHidden = !hiddenTextGone && allRuns.some(({ style }) => !isVisible(style));
  const pictured = hasHidden ? linesOfText({ ...text, runs: [] }).reduce((sum, line) => sum + count(line), 0) : 0;
  const isGarbled = all.some(({ flowText }) => flowText.length > A_FEW_SIGNS && isUnreadableText(flowText));
  const unread = unreadable > 0 || isGarbled || (!runs.length && !hasHidden && drawsImage(page));
  return { blocks, pictured, parted: parts(all.map(({ key, flowText }) => texts[key] ?? flowText)), unread };
}
