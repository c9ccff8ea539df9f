import type { PageRef } from '../../../core/document/pageRef';
import type { OcrWord } from '../../../core/ocr/words/ocrWord';
import { wordsBeside, wordsLeft } from '../../../core/text/scans/wordsLeft';
import { askReader } from '../editing/askReader';
import { pageTextInfo } from '../pageText';
import type { DocumentSource } from '../source';

type Words = readonly OcrWord[];

const inFiles = new WeakMap<DocumentSource, Map<number, Promise<Words>>>();

/** The words of a page that lie unseen over its picture: those just recognised, or else those of its file. */
export async function recognizedWords(page: PageRef, source: DocumentSource) {
  const { ocrWords, hiddenTextGone, pageIndex, textEdits } = page;
  if (ocrWords.length || hiddenTextGone) return wordsLeft(page);
  const ofSource = inFiles.get(source) ?? new Map<number, Promise<Words>>();
  const reading = ofSource.get(pageIndex) ?? wordsInFile(source, pageIndex);
  inFiles.set(source, ofSource.set(pageIndex, reading));
  return wordsBeside(await reading, textEdits);
}

async function wordsInFile(source: DocumentSource, pageIndex: number): Promise<Words> {
  const { hasText } = await pageTextInfo(source.pdf, pageIndex);
  return hasText ? askReader(source, pageIndex, (ask, page) => ask('hiddenWords', page)) : [];
}
