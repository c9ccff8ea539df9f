import type { PageRef } from '../../../../core/document/pageRef';
import type { OcrLanguage } from '../../../../core/ocr/ocrChoice';
import { type ScanBlock, scanBlock } from '../../../../core/text/scans/scanBlock';
import { fileView } from '../../editing/pageView';
import type { DocumentSource } from '../../opening/source';
import { recognizeParagraphs } from '../recognize';

/** The paragraphs of a page that is a picture, read as it lies in the document; its edits are not read. */
export async function readScannedPage(
  page: PageRef,
  source: DocumentSource,
  language: OcrLanguage,
  signal?: AbortSignal,
): Promise<ScanBlock[]> {
  const blocks = await recognizeParagraphs(fileView(source, page), language, page.rotation, signal);
  const { pageIndex, rotation } = page;
  return blocks.map(({ number, text, scan }) => scanBlock(`scan:${pageIndex}:${rotation}:${number}`, text, scan));
}
