import { boundsUnder, invertMatrix, multiplyMatrices, type Rect } from '../../document/geometry';
import { writesWithoutSpaces } from '../languages/ocrLanguages';
import type { OcrDetection } from '../ocrDetection';
import type { GrayImage } from '../picture/grayImage';
import { type PagePicture, skewOf, turned } from '../picture/pagePicture';
import type { PixelBox } from '../picture/pixelBox';
import { eraseTableLines, findRuledTables, orderByCells } from '../picture/ruledTables';
import type { OcrWord } from '../words/ocrWord';
import type { EngineWord } from './engineWord';
import { joinCjkWords } from './joinCjkWords';
import { likelyTurn, UPRIGHT_CONFIDENCE } from './likelyTurn';
import {
  type LanguagesToRead,
  MIN_CONFIDENCE,
  meanConfidence,
  recognizeText,
  sureWords,
  wordsOf,
} from './recognizeText';
import type { ReadPicture } from './tesseract';

export interface PictureOrder {
  languages: LanguagesToRead;
  detection: OcrDetection;
  autoOrient: boolean;
  deskew: boolean;
  /** What can't be read becomes "~", instead of nothing. */
  reject: boolean;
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

/** By so much another turn has to be read better. */
const CLEARLY_BETTER = 5;

/** Reads the picture of a page, turned and straightened as it is asked. */
export async function recognizePicture(
  read: ReadPicture,
  picture: PagePicture,
  { languages, detection, autoOrient, deskew, reject }: PictureOrder,
): Promise<OcrPageResult> {
  const readAt = async (orientation: number) => {
    const skew = deskew ? skewOf(picture, orientation) : 0;
    const { matrix, size } = turned(picture, orientation, skew);
    const image = picture.draw(matrix, size);
    const text = await readWithTables(read, { image, dpi: picture.dpi, detection }, languages);
    return { ...text, orientation, skew, matrix: invertMatrix(matrix) };
  };
  let best = await readAt(0);
  if (autoOrient && best.words.length && best.confidence < UPRIGHT_CONFIDENCE) {
    const turn = await likelyTurn(read, picture, languages, best);
    const other = turn ? await readAt(turn) : best;
    if (other.confidence > best.confidence + CLEARLY_BETTER) best = other;
  }

  const { orientation, skew, confidence, language, matrix } = best;
  const toPage = multiplyMatrices(matrix, picture.toPage);
  const words = best.words.flatMap(({ text, confidence, bbox }): OcrWord[] => {
    const isSure = confidence >= MIN_CONFIDENCE;
    if (!text || !(isSure || reject)) return [];
    const rect = boundsUnder(toPage, rectOf(bbox));
    return [{ text: isSure ? text : '~', rect, confidence: Math.round(confidence) }];
  });
  return { words, orientation, skew, confidence: Math.round(confidence), language };
}

const rectOf = ({ x0, y0, x1, y1 }: PixelBox): Rect => [x0, y0, x1, y1];

async function readWithTables(
  read: ReadPicture,
  { image, dpi, detection }: { image: GrayImage; dpi: number; detection: OcrDetection },
  languages: LanguagesToRead,
) {
  const tables = detection.tables ? findRuledTables(image, dpi) : [];
  eraseTableLines(image, tables);
  const { lines, codes } = await recognizeText(read, { image, dpi, layout: detection.layout }, languages);
  const language = codes.join('+');
  const pieces = wordsOf(lines);
  const words: readonly EngineWord[] = writesWithoutSpaces(language) ? joinCjkWords(pieces, MIN_CONFIDENCE) : pieces;
  return {
    words: orderByCells(words, tables, ({ bbox }) => bbox),
    confidence: meanConfidence(sureWords(words)),
    language,
  };
}
