import type { PageRef } from '../document/pageRef';
import { languageOfText } from '../ocr/languages/languageOfText';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';
import { plainLines } from '../text/plainText';

const PAGES_READ = 3;

/** The language of a file by its first pages, where these are plainly in one. */
export const spokenIn = (pages: readonly PDFPage[]) =>
  languageOfText(pages.slice(0, PAGES_READ).flatMap(plainLines).join('\n'));

/** The language of a document that is yet to be written, with the words that were recognised in its scans. */
export function spokenLanguage(docs: ReadonlyMap<string, PDFDocument>, records: readonly PageRef[]) {
  const lines = records.slice(0, PAGES_READ).flatMap(({ sourceId, pageIndex, ocrWords }) => {
    const page = docs.get(sourceId)?.getPage(pageIndex);
    return [...(page ? plainLines(page) : []), ocrWords.map(({ text }) => text).join(' ')];
  });
  return languageOfText(lines.join('\n'));
}
