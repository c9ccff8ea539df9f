import type { PageRef } from '../../../core/document/pageRef';
import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import { isInText, type OcrWord } from '../../../core/text/ocrWord';
import { fileView } from '../editing/pageView';
import type { DocumentSource } from '../opening/source';
import { recognizePage } from './recognize';

type Words = readonly OcrWord[];

const known = new WeakMap<DocumentSource, Map<string, Promise<Words>>>();

/** What a page of a file shows as text, whatever its fonts say: recognised once, unless the page has such words already. */
export async function wordsOnPicture(page: PageRef, source: DocumentSource, language: OcrLanguage): Promise<Words> {
  if (page.ocrWords.length) return page.ocrWords.filter(isInText);
  const ofSource = known.get(source) ?? new Map<string, Promise<Words>>();
  known.set(source, ofSource);
  const key = `${page.pageIndex} ${page.rotation} ${language}`;
  const reading = ofSource.get(key) ?? recognizePage(fileView(source, page), language, page.rotation);
  ofSource.set(key, reading);
  // The next time may be luckier.
  reading.catch(() => ofSource.delete(key));
  return reading;
}
