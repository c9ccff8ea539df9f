import { boundsUnder, invertMatrix, type Matrix, multiplyMatrices, type Rect } from '../../geometry/geometry';
import { isDoubtful, type OcrWord, UNREADABLE } from '../../text/ocrWord';
import { DEFAULT_LANGUAGE, writesWithoutSpaces } from '../languages/ocrLanguages';
import type { OcrDetection } from '../ocrDetection';
import { paintWhite } from '../picture/grayImage';
import { type PagePicture, sheetsOn, skewOf, turned } from '../picture/pagePicture';
import type { PixelBox } from '../picture/pixelBox';
import { cellAt, orderByCells, type RuledTable, takeOutRules } from '../picture/ruledTables';
import type { EngineWord } from './engineWord';
import { joinCjkWords } from './joinCjkWords';
import { likelyTurn } from './likelyTurn';
import { readApart } from './readApart';
import { readCommas } from './readCommas';
import { readMissed } from './readMissed';
import { readSigns } from './readSigns';
import {
  type LanguagesToRead,
  MIN_CONFIDENCE,
  meanConfidence,
  type Reading,
  recognizeText,
  sureWords,
  wordsOf,
} from './recognizeText';
import type { ReadPicture } from './tesseract';
import { withoutDoubles } from './withoutDoubles';
import { wordsToAsk } from './wordsToAsk';

export interface PictureOrder {
  languages: LanguagesToRead;
  detection: OcrDetection;
  autoOrient: boolean;
  deskew: boolean;
  /** What can't be read becomes "~" in the text, instead of nothing. */
  reject: boolean;
  /** What is drawn there is no text. */
  drawings?: { boxes: readonly PixelBox[]; toPage: Matrix } | undefined;
}

export interface OcrPageResult {
  /** In the order of reading, in page space: they stay valid when the page is turned. */
  words: OcrWord[];
  /** How far the page has to be turned, clockwise, to be upright: 0, 90, 180 or 270. */
  orientation: number;
  /** In degrees, positive when the lines rise to the right. */
  skew: number;
  /** The mean one, from 0 to 100. */
  confidence: number;
  /** The codes that it was read with, joined by "+". */
  language: string;
}

const IN_FRENCH = { codes: [DEFAULT_LANGUAGE] };

/** A reading so sure is upright. */
const UPRIGHT_CONFIDENCE = 70;
/** By so much another turn has to be read better. */
const CLEARLY_BETTER = 5;

/** What one block of text reads like that is none. Even letters that the engine has never seen are surer. */
const NO_TEXT = 25;

/** Of a page that shows nothing. */
export const nothingRead = ({ languages }: Pick<PictureOrder, 'languages'>): OcrPageResult => ({
  words: [],
  orientation: 0,
  skew: 0,
  confidence: 0,
  language: ('codes' in languages ? languages.codes : IN_FRENCH.codes).join('+'),
});

const BARS = /^[|[\]]+$/;
/** From the middle of a bar to the side of its cell, in shares of its height. In the middle of a cell, it may be a one. */
const NEAR_SIDE = 0.25;

/** Whether a word is what is left of the line between two cells: a number beside it would be no number. */
function isLine({ text, bbox }: EngineWord, tables: readonly RuledTable[]): boolean {
  const cell = BARS.test(text) ? cellAt(tables, bbox) : undefined;
  const middle = (bbox.x0 + bbox.x1) / 2;
  return !!cell && Math.min(middle - cell.x0, cell.x1 - middle) < NEAR_SIDE * (bbox.y1 - bbox.y0);
}

/** Reads the picture of a page, turned and straightened as it is asked. */
export async function recognizePicture(
  read: ReadPicture,
  picture: PagePicture,
  order: PictureOrder,
): Promise<OcrPageResult> {
  const sheets = order.deskew ? sheetsOn(picture) : [picture];
  const results: OcrPageResult[] = [];
  for (const sheet of sheets) results.push(await recognizeSheet(read, sheet, order));
  const [first, ...others] = results as [OcrPageResult, ...OcrPageResult[]];
  if (!others.length) return first;
  const { orientation, language } = results.find(({ words }) => words.length) ?? first;
  const inOrder = orientation === 180 ? results.toReversed() : results;
  return {
    words: inOrder.flatMap(({ words }) => words),
    orientation,
    // No turn would make all of them level.
    skew: 0,
    confidence: Math.round(results.reduce((sum, { confidence }) => sum + confidence, 0) / results.length),
    language,
  };
}

async function recognizeSheet(
  read: ReadPicture,
  picture: PagePicture,
  { languages, detection, autoOrient, deskew, reject, drawings }: PictureOrder,
): Promise<OcrPageResult> {
  function prepare(orientation: number) {
    const skew = deskew ? skewOf(picture, orientation) : 0;
    const { matrix, size } = turned(picture, orientation, skew);
    const image = picture.draw(matrix, size);
    const tables = detection.tables ? takeOutRules(image, picture.dpi) : [];
    if (drawings) {
      const toImage = multiplyMatrices(multiplyMatrices(drawings.toPage, invertMatrix(picture.toPage)), matrix);
      paintWhite(
        image,
        drawings.boxes.map(box => boxUnder(toImage, box)),
      );
    }
    return { image, tables, orientation, skew, matrix: invertMatrix(matrix) };
  }
  async function readPage(
    page: ReturnType<typeof prepare>,
    languages: LanguagesToRead,
    inFrench?: Reading,
    layout = detection.layout,
  ) {
    const { dpi } = picture;
    const reading = await recognizeText(read, { image: page.image, dpi, layout }, languages, inFrench);
    return { ...page, reading, ...wordsByCells(reading, page.tables) };
  }
  type Page = Awaited<ReturnType<typeof readPage>>;
  const isUnsure = ({ words, certainty }: Page) => autoOrient && words.length > 0 && certainty < UPRIGHT_CONFIDENCE;
  const isBetter = (other: Page, page: Page) => other.certainty > page.certainty + CLEARLY_BETTER;

  const upright = prepare(0);
  const isKnown = 'codes' in languages;
  let best = await readPage(upright, isKnown ? languages : IN_FRENCH);
  let turn: number | undefined;
  if (!isKnown) {
    // French tells how all Latin letters lie. To look for the language of a page that lies wrong takes many times as long.
    turn = isUnsure(best) ? await likelyTurn(read, picture, IN_FRENCH, best, UPRIGHT_CONFIDENCE) : 0;
    const other = turn ? await readPage(prepare(turn), languages) : best;
    best = isBetter(other, best) ? other : await readPage(upright, languages, best.reading);
  }
  // What is unsure on a page that lies right is no text.
  if (turn !== 0 && isUnsure(best)) {
    turn = (await likelyTurn(read, picture, languages, best)) ?? 0;
    const other = turn === best.orientation ? best : await readPage(prepare(turn), languages);
    if (isBetter(other, best)) best = other;
  }

  // As one block of text, the grain of paper has thousands of words. The engine's own layout finds none in it.
  if (detection.layout === 'block' && best.words.length > 0 && best.certainty < NO_TEXT)
    best = await readPage(best, { codes: best.reading.codes }, undefined, 'auto');

  if (best.certainty >= NO_TEXT) {
    const { image, reading, tables } = best;
    const part = { image, dpi: picture.dpi, codes: reading.codes };
    const all = await readApart(read, { ...part, tables }, await readMissed(read, part, reading.lines));
    const lines = withoutDoubles(readSigns(image, readCommas(image, all)));
    if (lines !== reading.lines) best = { ...best, ...wordsByCells({ ...reading, lines }, tables) };
  }

  const { orientation, skew, confidence, language, matrix } = best;
  const toPage = multiplyMatrices(matrix, picture.toPage);
  const toAsk = wordsToAsk(best.words);
  const words = best.words.flatMap((word): OcrWord[] => {
    const { text: reading, confidence, bbox } = word;
    const place = { rect: boundsUnder(toPage, rectOf(bbox)), confidence: Math.round(confidence) };
    if (!reading) return [];
    if (confidence >= MIN_CONFIDENCE) return [{ text: reading, ...place }];
    return reject || toAsk.has(word) ? [{ text: reject ? UNREADABLE : '', reading, ...place }] : [];
  });
  // The back of the sheet shines through, for instance: among its heaps of letters there may be a stamp.
  const isText = best.certainty >= NO_TEXT;
  return {
    words: isText ? words : words.filter(word => !isDoubtful(word)),
    orientation,
    skew,
    confidence: Math.round(confidence),
    language,
  };
}

function boxUnder(matrix: Matrix, { x0, x1, y0, y1 }: PixelBox): PixelBox {
  const [left, top, right, bottom] = boundsUnder(matrix, [x0, y0, x1 + 1, y1 + 1]).map(Math.round) as [
    number,
    number,
    number,
    number,
  ];
  return { x0: left, x1: right - 1, y0: top, y1: bottom - 1 };
}

const rectOf = ({ x0, y0, x1, y1 }: PixelBox): Rect => [x0, y0, x1, y1];

function wordsByCells({ lines, codes }: Reading, tables: readonly RuledTable[]) {
  const language = codes.join('+');
  const pieces = wordsOf(lines).filter(word => !isLine(word, tables));
  const words: readonly EngineWord[] = writesWithoutSpaces(language) ? joinCjkWords(pieces, MIN_CONFIDENCE) : pieces;
  return {
    words: orderByCells(words, tables, ({ bbox }) => bbox),
    confidence: meanConfidence(sureWords(words)),
    // Upside down, a few words of a page seem sure, and the others tell that it is garbage.
    certainty: meanConfidence(words.filter(({ text }) => text)),
    language,
  };
}
