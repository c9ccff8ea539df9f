import type { PageRef } from '../../../core/document/pageRef';
import type { FormPage } from '../../../core/forms/detection/detectOnPage';
import { drawnPlaces } from '../../../core/forms/detection/drawnPlaces';
import { totalRotation } from '../../../core/geometry/pageSize';
import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import { isInText } from '../../../core/text/ocrWord';
import { pageViewFor } from '../editing/pageView';
import { recognizePageDetailed, scannedShapes } from '../ocr/recognize';
import { enginePage } from '../opening/engine';
import { type DocumentSource, sizeIn } from '../opening/source';
import { pageIsScan, readFragments } from '../reading/pageText';
import { drawnShapes } from './drawnShapes';

interface Reading {
  /** In which a page without text is read for its labels. */
  language: OcrLanguage;
  signal?: AbortSignal | undefined;
  /** Before such a recognition. */
  onOcr?: (() => void) | undefined;
}

/** What a page of paper shows to be filled in, and the words that name it. */
export async function readFormPage(
  page: PageRef,
  source: DocumentSource,
  { language, signal, onOcr }: Reading,
): Promise<FormPage> {
  const view = await pageViewFor(page, source);
  const isScan = await pageIsScan(source, page.pageIndex).catch(() => false);
  const [{ visible: items }, found] = await Promise.all([
    enginePage(view.pdf, view.pageIndex).then(readFragments),
    (isScan ? scannedShapes : drawnShapes)(view, page.rotation, signal),
  ]);
  const size = sizeIn(source, page);
  const rotation = size ? totalRotation(size, page.rotation) : page.rotation;
  const known = page.ocrWords.filter(isInText);
  if (items.length || known.length || !found.shapes.length) return { ...found, items, words: known, rotation };

  onOcr?.();
  // The recognition would read dots as letters, and lose the words before them.
  const drawings = { boxes: drawnPlaces(found), toPage: found.toPage };
  const { words } = await recognizePageDetailed(view, language, page.rotation, { deskew: true, drawings, signal });
  return { ...found, items, words: words.filter(isInText), rotation };
}
