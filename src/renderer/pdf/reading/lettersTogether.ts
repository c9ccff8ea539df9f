import type { PageTextItem } from '../../../core/search/prepare';
import { type EngineDocument, oncePerIndex } from '../opening/engine';
import { objectsOf } from '../opening/objectsOf';

/** « N o m », « D E », « TAV E R »: nearly no other text has such words, but for « À LA » and « Y A ». */
const APART = /(?<!\S)(?:\p{L} \p{L} \p{L}|(?![ÀAY] )\p{Lu} \p{Lu}{1,4}|\p{Lu}{1,4} (?![ÀAY])\p{Lu})(?!\S)/u;

const hasLettersApart = (items: readonly object[]) =>
  APART.test(
    items.reduce((text, item) => {
      const { str = '', hasEOL } = item as Partial<PageTextItem>;
      return text + str + (hasEOL ? '\n' : '');
    }, ''),
  );

const linesOf = oncePerIndex(async (pdf: EngineDocument, pageIndex) => {
  const doc = await objectsOf(pdf);
  const { spacedLines } = await import('../../../core/search/lettersTogether');
  return doc.getPageCount() === pdf.numPages ? spacedLines(doc.getPage(pageIndex)) : [];
});

/** What the engine reads on a page, with whole words where their letters stand apart. */
export async function withLettersTogether<Item extends object>(
  items: readonly Item[],
  pdf: EngineDocument,
  pageIndex: number,
): Promise<readonly Item[]> {
  if (!hasLettersApart(items)) return items;
  const lines = await linesOf(pdf, pageIndex).catch(() => []);
  if (!lines.length) return items;
  const { withLettersTogether } = await import('../../../core/search/lettersTogether');
  return withLettersTogether(items, lines);
}
