import { groupBy } from '../../../shared/groupBy';
import { writesWithoutSpaces } from '../languages/ocrLanguages';
import type { GrayImage } from '../picture/grayImage';
import type { PixelBox } from '../picture/pixelBox';
import type { EngineWord } from './engineWord';
import { joinCjkWords } from './joinCjkWords';
import { type LanguagesToRead, recognizeText, sureWords } from './recognizeText';
import type { EngineLine, ReadPicture } from './tesseract';

/** All in pixels of the picture. */
export interface OcrLayoutLine {
  text: string;
  bbox: PixelBox;
  /** From its left end to its right one. */
  baseline: PixelBox;
  words: readonly Pick<EngineWord, 'text' | 'bbox' | 'confidence'>[];
}

/** The lines of a picture by their paragraphs. */
export async function readLayout(
  read: ReadPicture,
  picture: { image: GrayImage; dpi: number },
  languages: LanguagesToRead,
): Promise<OcrLayoutLine[][]> {
  const { lines, codes } = await recognizeText(read, { ...picture, layout: 'block' }, languages);
  const isJoined = writesWithoutSpaces(codes.join('+'));
  function lineOf({ paragraph, bbox, baseline, words }: EngineLine) {
    const sure = isJoined ? joinCjkWords(sureWords(words)) : sureWords(words);
    return { paragraph, line: { text: sure.map(({ text }) => text).join(' '), bbox, baseline, words: sure } };
  }
  const found = lines.map(lineOf).filter(({ line }) => line.words.length);
  return [...groupBy(found, ({ paragraph }) => paragraph).values()].map(members => members.map(({ line }) => line));
}
