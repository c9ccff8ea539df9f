import { chooseByProbe, detectLatinLanguages } from '../languages/detectLanguage';
import { DEFAULT_LANGUAGE, isLatinOcrCode } from '../languages/ocrLanguages';
import type { OcrDetection } from '../ocrDetection';
import { cutOut, type GrayImage } from '../picture/grayImage';
import { inflated, type PixelBox, surround } from '../picture/pixelBox';
import type { EngineWord } from './engineWord';
import { readBullets } from './readBullets';
import type { EngineLine, ReadPicture } from './tesseract';

/** Under it, a word is doubtful and left out. */
export const MIN_CONFIDENCE = 40;

/** What can be read with: some languages, or those among which the page's own are looked for. */
export type LanguagesToRead = { codes: readonly string[] } | { among: readonly string[] };

interface Picture {
  image: GrayImage;
  dpi: number;
  layout: OcrDetection['layout'];
}

export interface Reading {
  lines: readonly EngineLine[];
  codes: readonly string[];
}

const PROBE_MARGIN = 20;

export const wordsOf = (lines: readonly EngineLine[]): EngineWord[] => lines.flatMap(({ words }) => words);

/** Of a reading, those that say something. */
export const withText = ({ lines }: Pick<Reading, 'lines'>) => wordsOf(lines).filter(({ text }) => text);

export const sureWords = (words: readonly EngineWord[]) =>
  words.filter(({ text, confidence }) => text && confidence >= MIN_CONFIDENCE);

const letters = (words: readonly EngineWord[]) => words.reduce((sum, { text }) => sum + text.length, 0);

/** By the length of the words. */
export function meanConfidence(words: readonly EngineWord[]): number {
  const weighted = words.reduce((sum, { text, confidence }) => sum + confidence * text.length, 0);
  return weighted / (letters(words) || 1);
}

const joined = (words: readonly EngineWord[]) => words.map(({ text }) => text).join(' ');

/** Reads a picture. Its languages are found out by reading it in French first, unless it was. */
export async function recognizeText(
  read: ReadPicture,
  picture: Picture,
  languages: LanguagesToRead,
  inFrench?: Reading,
): Promise<Reading> {
  const readIn = async (codes: readonly string[]): Promise<Reading> => ({
    lines: readBullets(await read(picture.image, picture.dpi, codes, picture.layout), picture.image),
    codes,
  });
  if ('codes' in languages) return readIn(languages.codes);

  const first = inFrench ?? (await readIn([DEFAULT_LANGUAGE]));
  const all = withText(first);
  const sure = sureWords(all);
  const readsWell = letters(all) > 0 && letters(sure) / letters(all) >= 0.7;
  const others = languages.among.filter(code => !isLatinOcrCode(code));
  const other = readsWell || all.length < 3 ? undefined : await otherScript(read, picture, all, others);
  if (other) {
    const second = await readIn([other]);
    if (meanConfidence(withText(second)) > meanConfidence(all)) return second;
  }

  if (letters(sure) < 15) return first;
  const found = detectLatinLanguages(joined(sure), languages.among.filter(isLatinOcrCode));
  if (!found.length || found.join() === 'fra') return first;
  const second = await readIn(found);
  return meanConfidence(sureWords(withText(second))) >= meanConfidence(sure) - 2 ? second : first;
}

/** The language, among those of other scripts, in which the beginning of the page reads well. */
async function otherScript(
  read: ReadPicture,
  { image, dpi }: Picture,
  words: readonly EngineWord[],
  codes: readonly string[],
) {
  const probe = beginningOf(
    image,
    words.map(({ bbox }) => bbox),
  );
  const probes = [];
  for (const code of codes) {
    const words = withText({ lines: await read(probe, dpi, [code], 'block') });
    probes.push({ code, text: joined(words), confidence: meanConfidence(words) });
  }
  return chooseByProbe(probes);
}

/** The first lines of the page, as high as a quarter of it. */
function beginningOf(image: GrayImage, boxes: readonly PixelBox[]): GrayImage {
  const { x0, x1, y0, y1 } = surround(boxes);
  const part = { x0, x1, y0, y1: Math.min(y1, y0 + image.height / 4) };
  return cutOut(image, inflated(part, PROBE_MARGIN));
}
