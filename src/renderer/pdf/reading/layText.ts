// A page's text as transparent elements over its picture, to be selected and to be read by screen readers.
import { sortLeftRightMarked } from '../../../core/accessibility/readingOrder';
import { rowsInOrder } from '../../../core/accessibility/rows/rowsInOrder';
import { isGarbled } from '../../../core/ocr/words/isGarbled';
import { OCR_FONT, ocrTextItems } from '../../../core/ocr/words/ocrTextItems';
import type { PageTextItem } from '../../../core/search/prepare';
import { FROM_RIGHT } from '../../../core/text/lines/fromRight';
import { readsFromRight } from '../../../core/text/lines/readingOrder';
import type { OcrWord } from '../../../core/text/ocrWord';
import { withRaisedDigits } from '../../../core/text/raisedDigits';
import type { PageView } from '../editing/pageView';
import { type EngineDocument, type EnginePage, enginePage, viewportOf } from '../opening/engine';
import { normalizeUnicode, TextLayer } from '../opening/engineLibrary';
import { objectsOf } from '../opening/objectsOf';
import { type AddedTexts, withAddedTexts } from './addedTexts';
import { withLettersTogether } from './lettersTogether';
import { liesIn, pageTextInfo } from './pageText';
import { seenOnLayers } from './seenOnLayers';
import { isSeenIn } from './uncropped';
import { writtenItems } from './writtenItems';

interface TextToLay {
  view: PageView;
  /** The total one. */
  rotation: number;
  /** Words are measured at this scale; they follow the container's `--total-scale-factor` at any other. */
  scale: number;
  ocrWords: readonly OcrWord[];
  added: AddedTexts;
  leftRight: boolean;
  bars?: Bars;
}

const CHOICES = { includeMarkedContent: true };
const OCR_STYLE = { fontFamily: 'sans-serif', ascent: 0.8, descent: -0.2, vertical: false };

/** Ligatures become letters. */
export const cleanText = (text: string): string => normalizeUnicode(text).replaceAll('\0', '');

/** Lays the text of a page over its picture. Fails once `signal` is aborted. */
export async function layText(container: HTMLElement, text: TextToLay, signal: AbortSignal) {
  const page = await enginePage(text.view.pdf, text.view.pageIndex);
  // A stream that nobody reads holds up the engine's worker, which then can't end in order.
  signal.throwIfAborted();
  const textContentSource = await contentOf(page, text);
  // Text that is there already would go on being laid in a cancelled layer.
  signal.throwIfAborted();
  const viewport = viewportOf(page, text.scale, text.rotation, { box: text.view.box });
  const layer = new TextLayer({ textContentSource, container, viewport });
  const laying = layer.render();
  signal.addEventListener('abort', () => layer.cancel());
  // The canvas on which the engine measures would remember every word of the document.
  await laying.finally(() => TextLayer.cleanup());
}

async function contentOf(page: EnginePage, { view, ocrWords, added, leftRight, bars }: TextToLay) {
  const { pdf, pageIndex, box } = view;
  const [read, isSeen] = await Promise.all([page.getTextContent(CHOICES), seenOnLayers(view)]);
  // Lines of our own reader may join what is seen with what a layer hides.
  const written = read.items.every(isSeen) && (await itemsFromRight(read.items, pdf, pageIndex));
  const content: typeof read = written ? { ...read, items: written } : read;
  // What no font explains has been recognised: a copy would have both.
  const unreadable = ocrWords.length ? (await pageTextInfo(pdf, pageIndex)).unreadable : [];
  const isReadable = (item: object) =>
    !ocrWords.length || !('str' in item) || !(isGarbled(String(item.str)) || liesIn(unreadable, item as PageTextItem));
  const whole = await withLettersTogether(content.items.filter(isSeen), pdf, pageIndex);
  const present = (await withAddedTexts(whole, added)) as typeof content.items;
  const seen = present.filter(isSeenIn(box)).filter(isReadable);
  const items = (leftRight ? sortLeftRightMarked(seen) : rowsInOrder(seen as never)) as typeof seen;
  const withBars = bars ? (bars.withBarItems(items, bars.found) as typeof items) : items;
  return {
    ...content,
    items: [...withRaisedDigits(withBars), ...ocrTextItems(ocrWords)],
    styles: { ...content.styles, [OCR_FONT]: OCR_STYLE },
  };
}

type Bars = Awaited<ReturnType<typeof barsOn>>;

/**
 * What stands for the redacted words of a page. Nothing for a page without any, and for a file that only the engine can
 * read. It waits for the objects of the file, which come after its first picture.
 */
export async function barsOn({ pdf, pageIndex }: PageView) {
  const doc = await objectsOf(pdf).catch(() => undefined);
  if (doc?.getPageCount() !== pdf.numPages) return undefined;
  const { barItems, withBarItems } = await import('../../../core/exports/pages/barItems');
  const found = barItems(doc.getPage(pageIndex)).map(item => ({ ...item, fontName: OCR_FONT }));
  return found.length ? { found, withBarItems } : undefined;
}

/** Of a page with Arabic or Hebrew: the engine gives their words in pieces, and not in their order. */
async function itemsFromRight(items: readonly object[], pdf: EngineDocument, pageIndex: number) {
  if (!items.some(item => 'str' in item && FROM_RIGHT.test(String(item.str)))) return undefined;
  const doc = await objectsOf(pdf).catch(() => undefined);
  const written = doc?.getPageCount() === pdf.numPages && (await writtenItems(doc, pageIndex));
  if (!written) return undefined;
  return written.map((item, index) => ({
    ...item,
    transform: [...item.transform],
    dir: item.fromRight || readsFromRight(item.str) ? 'rtl' : 'ltr',
    fontName: OCR_FONT,
    hasEOL: endsLine(item, written[index + 1]),
  }));
}

/** Letters that are raised, and those after them, are items of their own. */
export function endsLine(item: PageTextItem, next?: PageTextItem) {
  if (!next || item.transform[1] || next.transform[1]) return true;
  const [left, nextLeft] = [item.transform[4] ?? 0, next.transform[4] ?? 0];
  const gap = Math.min(Math.abs(nextLeft + next.width - left), Math.abs(left + item.width - nextLeft));
  const rise = Math.abs((next.transform[5] ?? 0) - (item.transform[5] ?? 0));
  const size = Math.max(item.height, next.height);
  return gap > 0.3 * size || rise > 0.6 * size;
}
