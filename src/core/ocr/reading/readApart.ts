import { cutOut, type GrayImage } from '../picture/grayImage';
import { isMiddleIn, type PixelBox, surround } from '../picture/pixelBox';
import { cellAt, type RuledTable } from '../picture/ruledTables';
import { shapesIn } from '../picture/shapesIn';
import type { EngineWord } from './engineWord';
import { MIN_CONFIDENCE, meanConfidence, sureWords, withText } from './recognizeText';
import type { EngineLine, ReadPicture } from './tesseract';

/** Its shapes tell where a figure ends. */
const FIGURE = /\d.|.\d/;
/** Beside figures, "1 u" in two columns may be read as "Lu". */
const SHORT = /^\p{L}{2,4}$/u;
/** What is left of a line beside a cell is read as a sign. */
const BARRED = /\d[|[\]]|[|[\]]\d/;
/** A single digit reads worse by itself. */
const DIGITS = /\d.*\d/;

// In heights of a figure.
/** Between its digits there is less room, also where a typewriter writes a space. */
const WIDEST_GAP = 1.6;
/** Between the letters of a short word. */
const LETTER_GAP = 0.9;
/** Lower shapes are specks, and narrower ones, unless they are commas, are what is left of a line between two cells. */
const [LOWEST, NARROWEST] = [0.1, 0.2];
const HIGHEST_COMMA = 0.5;
/** Beside other figures of its line. */
const HIGHER = 1.6;
/** White, around what is read by itself. */
const MARGIN = 0.5;

interface Picture {
  image: GrayImage;
  dpi: number;
  codes: readonly string[];
  tables: readonly RuledTable[];
}

/** The engine may read a quantity and its price as one figure, with wrong digits: each is read by itself. */
export async function readApart(
  read: ReadPicture,
  picture: Picture,
  lines: readonly EngineLine[],
): Promise<readonly EngineLine[]> {
  const words = lines.flatMap(({ words }) => words);
  const joined = new Map<EngineWord, PixelBox[]>();
  for (const line of lines) {
    const hasFigures = line.words.some(({ text }) => FIGURE.test(text));
    for (const word of hasFigures ? line.words : []) {
      const gap = FIGURE.test(word.text) ? WIDEST_GAP : SHORT.test(word.text) ? LETTER_GAP : undefined;
      const boxes = gap ? partsOf(picture, word.bbox, gap) : [];
      // The letters of a title may stand apart.
      if (SHORT.test(word.text) && boxes.length > 2) continue;
      if (boxes.length > 1 || (boxes.length && BARRED.test(word.text) && DIGITS.test(word.text)))
        joined.set(word, boxes);
    }
  }
  if (!joined.size) return lines;
  // The engine may have read one of them once more, with its other neighbour or alone.
  const told = sureWords(words).filter(word => !joined.has(word));
  const taken = told.map(({ bbox }) => bbox);
  const parts = new Map<EngineWord, EngineWord[]>();
  for (const [word, boxes] of joined) {
    const found: EngineWord[] = [];
    for (const box of boxes) {
      // A stamp may lie over it.
      const isRead = (other: PixelBox) => isMiddleIn(box, other) && other.y1 - other.y0 < HIGHER * (box.y1 - box.y0);
      if (taken.some(isRead)) continue;
      taken.push(box);
      const words = await readPart(read, picture, box, word);
      // What can't be read is asked for.
      found.push(...(words ?? [boxes.length > 1 ? { ...word, bbox: box, confidence: 0 } : word]));
    }
    const isWord = SHORT.test(word.text) && found.some(({ confidence }) => confidence < MIN_CONFIDENCE);
    parts.set(word, isWord ? [word] : found);
  }
  return lines.map(line => ({ ...line, words: line.words.flatMap(word => parts.get(word) ?? word) }));
}

/** What stands apart in a box, or in two cells of a table. */
function partsOf({ image, tables }: Picture, box: PixelBox, widestGap: number): PixelBox[] {
  const all = shapesIn(image, box);
  const height = Math.max(...all.map(({ y0, y1 }) => y1 - y0));
  const parts: PixelBox[][] = [];
  const isBar = ({ x0, x1, y0, y1 }: PixelBox) => x1 - x0 < NARROWEST * height && y1 - y0 > HIGHEST_COMMA * height;
  for (const shape of all.filter(shape => shape.y1 - shape.y0 >= LOWEST * height && !isBar(shape))) {
    const part = parts.at(-1);
    const end = part && surround(part).x1;
    const isNext = end === undefined || shape.x0 - end > widestGap * height;
    const cell = cellAt(tables, shape);
    const last = part?.at(-1);
    if (!part || !last || isNext || (cell && cell !== (cellAt(tables, last) ?? cell))) parts.push([shape]);
    else part.push(shape);
  }
  return parts.map(surround).filter(({ x0, x1 }) => x1 - x0 >= NARROWEST * height);
}

async function readPart(read: ReadPicture, { image, dpi, codes }: Picture, box: PixelBox, whole: EngineWord) {
  const margin = Math.round(MARGIN * (box.y1 - box.y0));
  const part = framed(cutOut(image, box), margin);
  const words = withText({ lines: await read(part, dpi, codes, 'block') });
  if (meanConfidence(words) < MIN_CONFIDENCE) return undefined;
  const [x, y] = [box.x0 - margin, box.y0 - margin];
  const found: EngineWord[] = [];
  for (const { text, confidence, bbox } of words) {
    const place = { x0: x + bbox.x0, x1: x + bbox.x1, y0: y + bbox.y0, y1: y + bbox.y1 };
    const last = found.at(-1);
    // A typewriter's comma has much room behind it.
    if (last && /\d[.,]$/.test(last.text) && /^\d/.test(text)) {
      last.text += text;
      last.confidence = Math.min(last.confidence, confidence);
      last.bbox = surround([last.bbox, place]);
    } else found.push({ text, confidence, bbox: place, line: whole.line });
  }
  return found;
}

function framed({ width, height, data }: GrayImage, margin: number): GrayImage {
  const size = { width: width + 2 * margin, height: height + 2 * margin };
  const all = new Uint8Array(size.width * size.height).fill(255);
  for (let y = 0; y < height; y++)
    all.set(data.subarray(y * width, (y + 1) * width), (y + margin) * size.width + margin);
  return { ...size, data: all };
}
