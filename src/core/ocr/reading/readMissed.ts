import { findUnread, type InkedLine } from '../picture/findUnread';
import { cutOut, type GrayImage, reduceGray } from '../picture/grayImage';
import { inflated, isMiddleIn, type PixelBox, surround } from '../picture/pixelBox';
import type { EngineWord } from './engineWord';
import { MIN_CONFIDENCE, meanConfidence, sureWords, withText, wordsOf } from './recognizeText';
import type { EngineLine, ReadPicture } from './tesseract';

/** In pixels: letters of a title are made as high as others. */
const USUAL_HEIGHT = 50;
/** Of the height of a line. */
const MARGIN = 0.4;
/** What is left of the boxes of a form. */
const BARS = /^[|[\]_]+$/;
/** A photograph has many places that look like text, and none of them is. */
const MOST = 40;

/**
 * Reads by themselves the lines of a page on which the engine has found no words, or none that is sure: it leaves out letters
 * much larger or smaller than the others, and what stands alone.
 */
export async function readMissed(
  read: ReadPicture,
  { image, dpi, codes }: { image: GrayImage; dpi: number; codes: readonly string[] },
  lines: readonly EngineLine[],
): Promise<readonly EngineLine[]> {
  const sure = sureWords(wordsOf(lines)).map(({ bbox }) => bbox);
  const missed = findUnread(image, dpi, sure);
  if (missed.length > MOST) return lines;
  let all = lines;
  for (const line of missed) {
    const { part, scale, corner } = pictureOf(image, line);
    const found = withText({ lines: await read(part, dpi, codes, 'block') }).flatMap(word => {
      const { x0, x1, y0, y1 } = word.bbox;
      const bbox = {
        x0: corner.x0 + Math.round(x0 / scale),
        x1: corner.x0 + Math.round(x1 / scale),
        y0: corner.y0 + Math.round(y0 / scale),
        y1: corner.y0 + Math.round(y1 / scale),
      };
      return isMiddleIn(bbox, line.box) && !BARS.test(word.text) ? [{ ...word, bbox }] : [];
    });
    if (meanConfidence(found) >= MIN_CONFIDENCE) all = withWords(all, line.box, found);
  }
  return all.map((line, index) => ({ ...line, words: line.words.map(word => ({ ...word, line: index })) }));
}

/** Dark on light, and no higher than usual. */
function pictureOf(image: GrayImage, { box, isLight }: InkedLine) {
  const height = box.y1 - box.y0;
  const around = inflated(box, Math.round(MARGIN * height));
  const corner = { x0: Math.max(0, around.x0), y0: Math.max(0, around.y0) };
  const asItIs = cutOut(image, around);
  const scale = Math.min(1, USUAL_HEIGHT / height);
  const size = { width: Math.ceil(asItIs.width * scale), height: Math.ceil(asItIs.height * scale) };
  const part = scale < 1 ? reduceGray(asItIs, size) : asItIs;
  return { part: isLight ? { ...part, data: part.data.map(shade => 255 - shade) } : part, scale, corner };
}

/** In the line that they belong to, or as one of their own. */
function withWords(lines: readonly EngineLine[], box: PixelBox, words: EngineWord[]): EngineLine[] {
  const left = lines.map(line => ({ ...line, words: line.words.filter(({ bbox }) => !isMiddleIn(bbox, box)) }));
  const middle = (box.y0 + box.y1) / 2;
  const places = left.map(({ words }) => words.length > 0 && surround(words.map(({ bbox }) => bbox)));
  const host = places.findIndex(
    place => place && middle > place.y0 && middle < place.y1 && box.y1 - box.y0 < 1.5 * (place.y1 - place.y0),
  );
  const line = left[host];
  if (line) {
    const next = line.words.findIndex(({ bbox }) => bbox.x0 > box.x0);
    const at = next < 0 ? line.words.length : next;
    return left.with(host, { ...line, words: line.words.toSpliced(at, 0, ...words) });
  }
  const isAcross = (place: PixelBox) => place.x0 < box.x1 && place.x1 > box.x0;
  const last = places.findLastIndex(place => place && isAcross(place) && place.y1 <= middle);
  const next = places.findIndex(place => place && place.y0 >= middle);
  const at = last >= 0 ? last + 1 : next < 0 ? left.length : next;
  return left.toSpliced(at, 0, { baseline: { ...box, y0: box.y1 }, words });
}
