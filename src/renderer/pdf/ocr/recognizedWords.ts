/*
 * Gives the unseen words of a page from one of two places, the page's own state or its file, and
 * asks the reader only for a file page that has text.
 */
import type { PageRef } from '../../../core/document/pageRef';
import type { OcrWord } from '../../../core/text/ocrWord';
import { wordsBeside, wordsLeft } from '../../../core/text/scans/wordsLeft';
import { askReader } from '../editing/askReader';
import { oncePerIndex } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { pageTextInfo } from '../reading/pageText';

type Words = readonly OcrWord[];

const inFile = oncePerIndex(wordsInFile);

/** The words of a page that lie unseen over its picture: those just recognised, or else those of its file. */
export async function recognizedWords(page: PageRef, source: DocumentSource) {
  const { ocrWords, hiddenTextGone, pageIndex, textEdits } = page;
  // With hiddenTextGone the file is not asked even if ocrWords is empty; otherwise the removed
  // words would come back.
  if (ocrWords.length || hiddenTextGone) return wordsLeft(page);
  // Edits are applied after the lookup, so what inFile gives depends on the file alone.
  return wordsBeside(await inFile(source, pageIndex), textEdits);
}

async function wordsInFile(source: DocumentSource, pageIndex: number): Promise<Words> {
  const { hasText } = await pageTextInfo(source.pdf, pageIndex);
  return hasText ? askReader(source, pageIndex, (ask, page) => ask('hiddenWords', page)) : [];
}
