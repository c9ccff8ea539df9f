/// <reference path="./tesseractCore.d.ts" />
// The one door to the recognition engine. It works where it is called, for seconds: call it in a worker.
import createCore, { type TesseractCore } from 'tesseract.js-core/tesseract-core-simd-lstm.js';
import type { OcrDetection } from '../ocrDetection';
import type { GrayImage } from '../picture/grayImage';
import type { PixelBox } from '../picture/pixelBox';
import type { EngineWord } from './engineWord';

/** A line as the engine reads it. */
export interface EngineLine {
  /** From its left end to its right one. */
  baseline: PixelBox;
  words: EngineWord[];
}

/** Reads a picture in these languages, of which the first is the main one. */
export type ReadPicture = (
  picture: GrayImage,
  dpi: number,
  codes: readonly string[],
  layout: OcrDetection['layout'],
) => Promise<EngineLine[]>;

interface Surroundings {
  /** Gives the unpacked data of a language. */
  loadLanguage(code: string): Promise<Uint8Array>;
  /** Where the engine's code lies. */
  wasmUrl?: string;
}

/** The engine's names for them are numbers. */
const SEGMENTATIONS = { block: '6', auto: '3', column: '4', sparse: '11' };
const LSTM_ONLY = 1;
const [LINE, WORD, LETTER] = [2, 3, 4];
const INPUT = '/input';

export async function startTesseract({ loadLanguage, wasmUrl }: Surroundings): Promise<ReadPicture> {
  const core = await createCore({
    ...(wasmUrl && { locateFile: () => wasmUrl }),
    TesseractProgress() {},
    // The engine would tell the console about itself, and about the document.
    print() {},
    printErr() {},
  });
  const api = new core.TessBaseAPI();
  const loaded = new Set<string>();
  let current = '';

  async function speak(codes: readonly string[]) {
    const languages = codes.join('+');
    if (languages === current) return;
    for (const code of codes) {
      if (loaded.has(code)) continue;
      core.FS.writeFile(`${code}.traineddata`, await loadLanguage(code));
      loaded.add(code);
    }
    if (current) api.End();
    current = '';
    if (api.Init(null, languages, LSTM_ONLY)) throw new Error(`the engine refuses the language ${languages}`);
    current = languages;
  }

  return async (picture, dpi, codes, layout) => {
    await speak(codes);
    core.FS.writeFile(INPUT, bitmapFile(picture));
    const failed = api.SetImageFile(1, 0);
    core.FS.unlink(INPUT);
    if (failed) throw new Error('the engine refuses the picture');
    // The engine keeps its settings from one picture to the next.
    api.SetVariable('tessedit_pageseg_mode', SEGMENTATIONS[layout]);
    api.SetVariable('user_defined_dpi', String(Math.round(dpi)));
    try {
      if (api.Recognize(null)) throw new Error('the engine could not read the picture');
      return linesOf(core, api);
    } finally {
      api.Clear();
    }
  };
}

const HEADER = 54;
const GRAYS = 256;

/** The one kind of file that the engine reads in no time. */
function bitmapFile({ width, height, data }: GrayImage) {
  // Rows begin at whole words, and the lowest comes first.
  const stride = Math.ceil(width / 4) * 4;
  const start = HEADER + 4 * GRAYS;
  const file = new Uint8Array(start + stride * height);
  const view = new DataView(file.buffer);
  view.setUint16(0, 0x424d);
  for (const [at, value] of [
    [2, file.length],
    [10, start],
    [14, 40],
    [18, width],
    [22, height],
    [26, (8 << 16) + 1],
    [34, stride * height],
    [46, GRAYS],
  ] as const)
    view.setUint32(at, value, true);
  for (let gray = 0; gray < GRAYS; gray++) view.setUint32(HEADER + 4 * gray, gray * 0x010101, true);
  for (let row = 0; row < height; row++)
    file.set(data.subarray(row * width, (row + 1) * width), start + (height - 1 - row) * stride);
  return file;
}

/** The engine's own way to give all at once takes a tenth of the time of the reading. */
function linesOf(core: TesseractCore, api: InstanceType<TesseractCore['TessBaseAPI']>): EngineLine[] {
  const lines: EngineLine[] = [];
  const place = api.GetIterator();
  place.Begin();
  for (let isMore = true; isMore; ) {
    if (place.Empty(WORD)) {
      isMore = place.Next(WORD);
      continue;
    }
    if (place.IsAtBeginningOf(LINE) || !lines.length)
      lines.push({ baseline: boxAt(place.getBaseline(LINE)), words: [] });
    const text = place.GetUTF8Text(WORD).trim();
    const word = {
      text: text.replace(ELISION, signs => signs.slice(-1)),
      confidence: place.Confidence(WORD),
      bbox: boxAt(place.getBoundingBox(WORD)),
      line: lines.length - 1,
    };
    lines.at(-1)?.words.push(word);
    if (ELISION.test(text) || FIGURE.test(text)) {
      const letters: { letter: string; confidence: number }[] = [];
      do {
        letters.push({ letter: place.GetUTF8Text(LETTER), confidence: place.Confidence(LETTER) });
        isMore = place.Next(LETTER);
      } while (isMore && !place.IsAtBeginningOf(WORD));
      word.confidence = Math.max(word.confidence, confidenceOf(letters));
    } else isMore = place.Next(WORD);
  }
  core.destroy(place);
  return lines;
}

/** The engine can't decide between the straight apostrophe and the curved one, or writes both. */
const APOSTROPHE = /['’]/;
const ELISION = /(?<=\p{L})['’]{1,2}(?=\p{L})/u;
/** Of "1 010,77", the engine doubts whether it has a space, and with it both parts: their digits tell how sure they are. */
const FIGURE = /^\P{L}*\d\P{L}*$/u;
/** A word is as sure as its worst letter, whose doubt counts so many times. */
const DOUBT = 7;

/** Of "l’expression", which the engine doubts though it knows all its letters. The one after the apostrophe shares its doubt. */
function confidenceOf(letters: readonly { letter: string; confidence: number }[]): number {
  const counted = letters.filter(({ letter, confidence }, at) => {
    const last = letters[at - 1];
    return !APOSTROPHE.test(letter) && !(last && APOSTROPHE.test(last.letter) && confidence >= last.confidence);
  });
  return 100 - DOUBT * (100 - Math.min(100, ...counted.map(({ confidence }) => confidence)));
}

const boxAt = ({ x0, y0, x1, y1 }: PixelBox): PixelBox => ({ x0, y0, x1, y1 });
