import type { PageRef } from '../../../core/document/pageRef';
import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import { type OcrWord, readingOf } from '../../../core/text/ocrWord';
import { fileView } from '../editing/pageView';
import type { DocumentSource } from '../opening/source';
import { recognizePageDetailed } from './recognize';

type Words = readonly OcrWord[];

/** Who corrects a text checks it: a word too much is seen sooner than one that is missing. */
const withDoubts = (words: Words) => words.map(word => ({ ...word, text: readingOf(word) }));

const known = new WeakMap<DocumentSource, Map<string, Promise<Words>>>();

/** What a page of a file shows as text, whatever its fonts say: recognised once, unless the page has such words already. */
export async function wordsOnPicture(page: PageRef, source: DocumentSource, language: OcrLanguage): Promise<Words> {
  if (page.ocrWords.length) return withDoubts(page.ocrWords);
  const ofSource = known.get(source) ?? new Map<string, Promise<Words>>();
  known.set(source, ofSource);
  const key = `${page.pageIndex} ${page.rotation} ${language}`;
  const reading =
    ofSource.get(key) ??
    recognizePageDetailed(fileView(source, page), language, page.rotation).then(({ words }) => withDoubts(words));
  ofSource.set(key, reading);
  // The next time may be luckier.
  reading.catch(() => ofSource.delete(key));
  return reading;
}
