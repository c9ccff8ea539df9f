import { findInlineImageData, findInlineImageEnd } from '../content/inlineImage';
import { isRegular } from '../pdf/file/byteClasses';
import { Scanner } from '../pdf/file/scanner';

export interface MarkInContent {
  opens: boolean;
  /** The name of the layer that it belongs to. */
  layer?: string;
  start: number;
  end: number;
}

const [OPEN_STRING, LESS, MORE, PERCENT, SLASH, B, C, D, E, I, M, O] = Array.from('(<>%/BCDEIMO', character =>
  character.charCodeAt(0),
);
const LINE_ENDS = [10, 13];
const SPACE = 32;

/** Where marked content begins and ends, without reading the millions of other operations that a plan has. */
export function findMarks(data: Uint8Array): MarkInContent[] {
  const marks: MarkInContent[] = [];
  const scanner = new Scanner(data);
  /** Where the last two names begin, and where the last one ends. */
  let [before, last, lastEnd] = [0, 0, 0];
  const isWord = (at: number, length: number) =>
    (at === 0 || !isRegular(data[at - 1] as number)) &&
    (at + length >= data.length || !isRegular(data[at + length] as number));

  function isBlank(from: number, to: number) {
    while (from < to && (data[from] as number) <= SPACE) from++;
    return from === to;
  }
  /** Whether there is nothing but "/OC" and a name before an operator. */
  const isLayerBefore = (at: number) =>
    before < last &&
    data[before + 1] === O &&
    data[before + 2] === C &&
    isBlank(before + 3, last) &&
    isBlank(lastEnd, at);

  for (let at = 0; at < data.length; at++) {
    const byte = data[at] as number;
    // Digits, spaces and small letters.
    if (byte > 0x60 || (byte > 0x28 && byte < 0x3c && byte !== SLASH) || byte <= 0x20) continue;
    if (byte === OPEN_STRING) {
      scanner.at = at;
      scanner.literalString();
      at = scanner.at - 1;
    } else if (byte === PERCENT) {
      while (at < data.length && !LINE_ENDS.includes(data[at] as number)) at++;
    } else if (byte === LESS && data[at + 1] === LESS) at++;
    else if (byte === LESS) {
      while (at < data.length && data[at] !== MORE) at++;
    } else if (byte === SLASH) {
      [before, last] = [last, at];
      while (isRegular(data[at + 1] ?? 0)) at++;
      lastEnd = at + 1;
    } else if (byte === E && data[at + 1] === M && data[at + 2] === C && isWord(at, 3)) {
      marks.push({ opens: false, start: at, end: at + 3 });
    } else if (byte === B && data[at + 1] === I && isWord(at, 2)) {
      at = findInlineImageEnd(data, findInlineImageData(data, at + 2)) - 1;
    } else if (byte === B && data[at + 2] === C && (data[at + 1] === D || data[at + 1] === M) && isWord(at, 3)) {
      if (data[at + 1] === D && isLayerBefore(at)) {
        scanner.at = last;
        marks.push({ opens: true, layer: scanner.name(), start: before, end: at + 3 });
      } else marks.push({ opens: true, start: at, end: at + 3 });
    }
  }
  return marks;
}
