import { boundsUnder, invertMatrix, type Matrix, multiplyMatrices, type Rect, type Size } from '../document/geometry';
import type { EngineWord, PixelBox } from './engineWord';
import { estimateSkew } from './estimateSkew';
import type { GrayImage } from './grayImage';
import { joinCjkWords } from './joinCjkWords';
import type { OcrDetection } from './ocrDetection';
import { writesWithoutSpaces } from './ocrLanguages';
import type { OcrWord } from './ocrWord';
import {
  type LanguagesToRead,
  MIN_CONFIDENCE,
  meanConfidence,
  recognizeText,
  sureWords,
  wordsOf,
} from './recognizeText';
import { eraseTableLines, findRuledTables, orderByCells } from './ruledTables';
import type { ReadPicture } from './tesseract';

/** A page as it has been drawn. */
export interface PagePicture extends Size {
  /** From its pixels to page space. */
  toPage: Matrix;
  dpi: number;
  /** Draws it anew, on white; the matrix leads from its pixels to those of the result. */
  draw(matrix: Matrix, size: Size): GrayImage;
}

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

/** A reading so sure is upright. */
const UPRIGHT_CONFIDENCE = 70;
/** By so much another turn has to be read better. */
const CLEARLY_BETTER = 5;

const SKEW_SIDE = 1000;
const LEAST_SKEW = 0.3;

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
    return { ...text, orientation, skew, toPage: multiplyMatrices(invertMatrix(matrix), picture.toPage) };
  };
  let best = await readAt(0);
  if (autoOrient && best.confidence < UPRIGHT_CONFIDENCE) {
    for (const orientation of [90, 270, 180]) {
      const other = await readAt(orientation);
      if (other.confidence > best.confidence + CLEARLY_BETTER) best = other;
    }
  }

  const { orientation, skew, confidence, language, toPage } = best;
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

/** How far the lines of a page rise to the right once it is turned; 0 when that is too little to matter. */
export function skewOf(picture: PagePicture, orientation = 0): number {
  const { matrix, size } = turned(picture, orientation);
  const scale = Math.min(1, SKEW_SIDE / Math.max(size.width, size.height));
  const reduced = { width: Math.ceil(size.width * scale), height: Math.ceil(size.height * scale) };
  const skew = estimateSkew(picture.draw(multiplyMatrices(matrix, [scale, 0, 0, scale, 0, 0]), reduced));
  return Math.abs(skew) < LEAST_SKEW ? 0 : skew;
}

/** The way to the pixels of a picture that is turned clockwise, and large enough for all of it. */
export function turned({ width, height }: Size, orientation: number, skew = 0): { matrix: Matrix; size: Size } {
  const angle = ((orientation + skew) * Math.PI) / 180;
  const [cos, sin] = skew
    ? [Math.cos(angle), Math.sin(angle)]
    : [Math.round(Math.cos(angle)), Math.round(Math.sin(angle))];
  const turn: Matrix = [cos, sin, -sin, cos, 0, 0];
  const [x0, y0, x1, y1] = boundsUnder(turn, [0, 0, width, height]);
  return {
    matrix: [cos, sin, -sin, cos, -x0, -y0],
    size: { width: Math.ceil(x1 - x0), height: Math.ceil(y1 - y0) },
  };
}

/** Turns a picture clockwise around its middle. Its size stays, and what gets out of it is lost. */
export function turnInPlace({ width, height }: Size, degrees: number): Matrix {
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin, x, y] = [Math.cos(angle), Math.sin(angle), width / 2, height / 2];
  return [cos, sin, -sin, cos, x - cos * x + sin * y, y - sin * x - cos * y];
}
