import type { EngineText } from '../../../core/comparison/reading/itemWords';
import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import { ocrTextItems } from '../../../core/ocr/words/ocrTextItems';
import type { PageTextItem } from '../../../core/search/prepare';
import { wordsLeft } from '../../../core/text/scans/wordsLeft';
import { textViewFor } from '../editing/pageView';
import { type EngineDocument, enginePage } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { withAddedTexts } from '../reading/addedTexts';

/** A page as the rendering engine reads it. One that it can't read has no words. */
export async function engineText(pdf: EngineDocument, pageIndex: number): Promise<EngineText> {
  const page = await enginePage(pdf, pageIndex);
  const { items } = await page.getTextContent();
  return {
    items: items.filter(item => 'str' in item) as PageTextItem[],
    box: page.view as unknown as Rect,
    rotation: page.rotate,
  };
}

/** The text of a page of the document, with the texts that were added to it. */
export async function presentText(page: PageRef, source: DocumentSource): Promise<EngineText> {
  const view = await textViewFor(page, source);
  const text = await engineText(view.pdf, view.pageIndex);
  const items = (await withAddedTexts(text.items, page)) as readonly PageTextItem[];
  return { ...text, items: [...items, ...ocrTextItems(wordsLeft(page))], ...(view.box && { box: view.box }) };
}
