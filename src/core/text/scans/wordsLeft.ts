import type { PageRef } from '../../document/pageRef';
import type { TextEdit } from '../edits/textEdit';
import { isInText, type OcrWord, readingOf } from '../ocrWord';
import { erasedAreas, isScanEdit, liesIn } from './erasedAreas';

const inText = new WeakMap<readonly OcrWord[], readonly OcrWord[]>();
const known = new WeakMap<readonly OcrWord[], { edits: readonly TextEdit[]; left: readonly OcrWord[] }>();

/**
 * The words that have been recognised on a page, but for those that are too unsure, and where its scan has been corrected:
 * there the new text stands. The page keeps them all, so that an undo brings them back. Whoever shows, finds or writes
 * words asks here.
 */
export function wordsLeft(page: Pick<PageRef, 'ocrWords' | 'textEdits'>): readonly OcrWord[] {
  const { textEdits } = page;
  const ocrWords =
    inText.get(page.ocrWords) ?? (page.ocrWords.every(isInText) ? page.ocrWords : page.ocrWords.filter(isInText));
  inText.set(page.ocrWords, ocrWords);
  if (!ocrWords.length || !textEdits.some(isScanEdit)) return ocrWords;
  const before = known.get(ocrWords);
  if (before?.edits === textEdits) return before.left;
  const left = wordsBeside(ocrWords, textEdits);
  known.set(ocrWords, { edits: textEdits, left });
  return left;
}

const asRead = new WeakMap<readonly OcrWord[], readonly OcrWord[]>();

/** All that was read, sure or not: whoever redacts a picture misses none of what it may show. */
export function wordsRead({ ocrWords, textEdits }: Pick<PageRef, 'ocrWords' | 'textEdits'>): readonly OcrWord[] {
  const words = asRead.get(ocrWords) ?? ocrWords.map(word => ({ ...word, text: readingOf(word) }));
  asRead.set(ocrWords, words);
  return wordsBeside(words, textEdits);
}

/** Words beside what was corrected: also those that lie unseen in the file of the page. */
export function wordsBeside(words: readonly OcrWord[], edits: readonly TextEdit[]): readonly OcrWord[] {
  const areas = edits.filter(isScanEdit).flatMap(erasedAreas);
  return areas.length ? words.filter(({ rect }) => !liesIn(areas, rect)) : words;
}
