import type { PageRef } from '../../../core/document/pageRef';
import type { OcrWord } from '../../../core/ocr/words/ocrWord';
import { askReader } from '../editing/askReader';
import { pageTextInfo } from '../pageText';
import type { DocumentSource } from '../source';

type Words = readonly OcrWord[];

const inFiles = new WeakMap<DocumentSource, Map<number, Promise<Words>>>();

/** The words of a page that lie unseen over its picture: those just recognised, or else those of its file. */
export async function recognizedWords({ ocrWords, hiddenTextGone, pageIndex }: PageRef, source: DocumentSource) {
  if (ocrWords.length || hiddenTextGone) return ocrWords;
  const ofSource = inFiles.get(source) ?? new Map<number, Promise<Words>>();
  const reading = ofSource.get(pageIndex) ?? wordsInFile(source, pageIndex);
  inFiles.set(source, ofSource.set(pageIndex, reading));
  return reading;
}

async function wordsInFile(source: DocumentSource, pageIndex: number): Promise<Words> {
  const { hasText } = await pageTextInfo(source.pdf, pageIndex);
  return hasText ? askReader(source, pageIndex, (ask, page) => ask('hiddenWords', page)) : [];
}
