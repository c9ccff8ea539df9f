import { inflate, intersect, type Rect, unionOf } from '../../../core/geometry/geometry';
import { hasText, type PageReading } from '../../../core/ocr/pageReading';
import { wordsInAreas } from '../../../core/ocr/words/wordsOutsideText';
import type { PageView } from '../editing/pageView';
import { enginePage } from '../opening/engine';
import { type RecognitionOptions, recognizePageDetailed } from './recognize';

/** Paper around the words, in points: without it they are hard to read. */
const MARGIN = 18;

/** Recognises the text of a page only where its fonts don't tell their letters. The page lies as it should. */
export async function readUnexplained(
  view: PageView,
  areas: readonly Rect[],
  { language, rotation, ...options }: RecognitionOptions & { language: string; rotation: number },
): Promise<PageReading> {
  const how = { ...options, autoOrient: false, deskew: false };
  const sheet = view.box ?? ((await enginePage(view.pdf, view.pageIndex)).view as unknown as Rect);
  const part = intersect(inflate(areas.reduce(unionOf), MARGIN), sheet) ?? sheet;
  const read = async (box: Rect | undefined) => {
    const { words, language: read } = await recognizePageDetailed({ ...view, box }, language, rotation, how);
    return { words: wordsInAreas(words, areas), language: read, turn: 0, wasAskew: false };
  };
  const found = await read(part);
  // A single word is easily taken for a speck.
  return hasText(found) ? found : read(view.box);
}
