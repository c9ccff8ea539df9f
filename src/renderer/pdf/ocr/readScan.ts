import type { PageRef } from '../../../core/document/pageRef';
import { fromPageCrop } from '../../../core/geometry/crop';
import type { OcrChoice } from '../../../core/ocr/ocrChoice';
import { hasText, type PageReading } from '../../../core/ocr/pageReading';
import { missingWords, type TextThere } from '../../../core/ocr/words/wordsOutsideText';
import { MOST_ON_A_SCAN } from '../../../core/text/scans/textOnScan';
import { askReader } from '../editing/askReader';
import { type PageView, pageViewFor } from '../editing/pageView';
import { enginePage } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { hasOwnText, pageIsScan, pageTextInfo } from '../reading/pageText';
import { readUnexplained } from './readUnexplained';
import { pageSkew, recognizePageDetailed, straightenedPagePdf } from './recognize';

interface PictureMaking {
  signal: AbortSignal;
  /** Opens a file of one page beside the document. */
  open(pdf: Uint8Array, isStraightened: boolean): Promise<{ page: PageRef; source: DocumentSource }>;
}

interface ScanReading extends PictureMaking {
  choice: OcrChoice;
}

/**
 * Recognises the text of a page as the choice wants it; null for one that is left out because it has text. What the page
 * says already is never read again, so that nobody finds it twice. Of a page whose fonts explain only a part of its text,
 * the rest is read.
 */
export async function readScan(
  page: PageRef,
  source: DocumentSource,
  reading: ScanReading,
): Promise<PageReading | null> {
  const { choice } = reading;
  const view = await pageViewFor(page, source);
  const text = await pageTextInfo(view.pdf, view.pageIndex);
  const isTextPage = await hasOwnText(text, () => pageIsScan(source, page.pageIndex).catch(() => false));
  if (choice.scope === 'textless' && page.ocrWords.length) return null;
  if (choice.scope === 'textless' && isTextPage)
    return text.unreadable.length
      ? readUnexplained(view, text.unreadable, { ...choice, rotation: page.rotation, signal: reading.signal })
      : null;

  const replaces = isTextPage && choice.existing === 'replace';
  const seen =
    text.hasText && (replaces || !isTextPage)
      ? await askReader(source, page.pageIndex, (ask, name) => ask('besideHidden', name))
      : null;
  if (seen) {
    const isScan = seen.reduce((length, { text }) => length + text.trim().length, 0) <= MOST_ON_A_SCAN;
    const rects = seen.map(({ rect }) => rect);
    return { ...(await readWords(page, view, { rects }, reading, isScan)), replacesText: true };
  }
  if (isTextPage) {
    const isReplaced = replaces && (await isBare(page, view));
    return isReplaced
      ? { ...(await readPicture(page, view, reading, { skew: 0, clean: false })), replacesText: true }
      : { ...(await readWords(page, view, text, reading, false)), isOfPictures: true, isKept: replaces };
  }

  const found = await readWords(page, view, text, reading, true);
  const [skew, clean] = [choice.straighten ? found.skew : 0, !!choice.clean];
  const isFresh = page.ocrWords.length === 0;
  if (!(skew || clean) || !hasText(found) || !isFresh || !(await isBareScan(page, source, view))) return found;
  const { turn, wasAskew, language } = found;
  // To look for the language again would take several readings, and the picture has been turned already.
  const again = { ...reading, choice: { ...choice, language, autoOrient: false } };
  return { ...(await readPicture(page, view, again, { turn, skew, clean })), turn, wasAskew };
}

/** A straight and clean picture of a scan that nobody reads: null where it would be no better, or lose something. */
export async function straightenScan(
  page: PageRef,
  source: DocumentSource,
  { straighten, clean }: Pick<OcrChoice, 'straighten' | 'clean'>,
  making: PictureMaking,
): Promise<PageReading['picture'] | null> {
  const view = await pageViewFor(page, source);
  const { hasText } = await pageTextInfo(view.pdf, view.pageIndex);
  if (hasText || page.ocrWords.length || !(await isBareScan(page, source, view))) return null;
  const skew = straighten ? await pageSkew(view, making.signal) : 0;
  return skew || clean ? (await makePicture(page, view, making, { skew, clean: !!clean })).picture : null;
}

/** Of a page of text, only the pictures are read: it lies as it should. */
async function readWords(
  { rotation }: PageRef,
  view: PageView,
  text: TextThere,
  { choice, signal }: ScanReading,
  isScan: boolean,
) {
  const how = isScan ? choice : { ...choice, autoOrient: false, deskew: false };
  const read = await recognizePageDetailed(view, choice.language, rotation, { ...how, signal });
  const { words, orientation, skew, language } = read;
  return { words: missingWords(words, text), turn: orientation, skew, wasAskew: skew !== 0, language };
}

/** The page becomes its picture. */
async function readPicture(
  page: PageRef,
  view: PageView,
  reading: ScanReading,
  change: PictureChange,
): Promise<PageReading> {
  const { picture, source } = await makePicture(page, view, reading, change);
  const { words, language } = await readWords(
    picture.page,
    await pageViewFor(picture.page, source),
    { rects: [] },
    reading,
    // Its lines may still be askew: of a scan that is only cleaned, or that shows several sheets.
    !!change.skew || change.clean,
  );
  return { words, language, turn: 0, wasAskew: false, picture };
}

interface PictureChange {
  turn?: number;
  skew: number;
  clean: boolean;
}

async function makePicture(
  { rotation, crop }: PageRef,
  view: PageView,
  { signal, open }: PictureMaking,
  { turn = 0, skew, clean }: PictureChange,
) {
  const pdf = await straightenedPagePdf(view, turn, skew, clean, signal);
  const { page, source } = await open(pdf, !!skew || clean);
  const { rotate } = await enginePage(view.pdf, view.pageIndex);
  const kept = { rotation, ...(crop && { crop: fromPageCrop(crop, rotate + turn) }) };
  return { picture: { page: { ...page, ...kept }, isStraightened: !!skew, isCleaned: clean }, source };
}

/** A drawing of few letters is none. */
const isBareScan = async (page: PageRef, source: DocumentSource, view: PageView) =>
  (await isBare(page, view)) && (await pageIsScan(source, page.pageIndex).catch(() => false));

/** Fields, links, comments and marks would be lost with the page, or lie elsewhere. */
async function isBare({ annotations, objects, fields, newLinks, redactions }: PageRef, view: PageView) {
  if ([annotations, objects, fields, newLinks, redactions].some(list => list.length > 0)) return false;
  return (await (await enginePage(view.pdf, view.pageIndex)).getAnnotations()).length === 0;
}
