import type { PageRef } from '../../../../core/document/pageRef';
import type { OcrLanguage } from '../../../../core/ocr/ocrChoice';
import type { ScanBlock } from '../../../../core/text/scans/scanBlock';
import type { DocumentSource } from '../../source';

/**
 * The paragraphs of a page that is a picture, read as the page is turned in the editor. What was edited on it is read as it
 * was before. Each has the look of what can take its place.
 */
export async function readScannedPage(
  _page: PageRef,
  _source: DocumentSource,
  _language: OcrLanguage,
  _signal?: AbortSignal,
): Promise<ScanBlock[]> {
  throw new Error('not yet');
}
