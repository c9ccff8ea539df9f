// Glyphs of a program in the Compact Font Format (Adobe Technical Notes 5176 and 5177).
import { joinBytes } from '../../../../shared/joinBytes';
import { bytesToNumber } from '../../../pdf/strings';
import { createNames, readCharset, readIndex, readParts } from '../../../pdfFonts/cffEncoding';
import { baseEncoding } from '../../../pdfFonts/encodings';
import { viewOf } from '../../../pdfFonts/sfnt';
import type { GlyphProgram } from './glyphProgram';

/** Keys of dictionaries. Those of two bytes begin with 12. */
const KEYS = {
  charset: 15,
  shapes: 17,
  private: 18,
  subroutines: 19,
  usualWidth: 20,
  nearWidth: 21,
  matrix: 0xc07,
  isNumbered: 0xc1e,
  parts: 0xc24,
  partOfGlyph: 0xc25,
};

type Index = ReturnType<typeof readIndex>;

/**
 * Reads the tables once, then answers from them; widths are worked out only when asked for. Throws
 * when there are no shapes or their list runs past the end, so callers have to catch that.
 */
export function compactProgram(program: Uint8Array): GlyphProgram {
  const { top: topBytes, strings, end } = readParts(program);
  const top = readDict(topBytes);
  const shapesAt = top.get(KEYS.shapes)?.[0] ?? 0;
  const shapes = readIndex(program, shapesAt);
  const glyphCount = bytesToNumber(program, shapesAt, shapesAt + 2);
  if (!shapesAt || !glyphCount || shapes.end > program.length) throw new Error('a compact font without its shapes');

  const ids = readCharset(program, top.get(KEYS.charset)?.[0] ?? 0, glyphCount).slice(0, glyphCount);
  const isNumbered = top.has(KEYS.isNumbered);
  // Only used for numbered fonts, where the ids are CIDs. In fonts with names the same ids lead to
  // strings instead.
  const glyphOfId = new Map(ids.map((id, glyph) => [id, glyph]));
  const names = isNumbered ? [] : ids.map(createNames(strings, standardNames()));
  const glyphOfName = new Map(names.map((name, glyph) => [glyph === 0 ? '.notdef' : name, glyph]));

  const shared = readIndex(program, end);
  const partOf = isNumbered ? partsOfGlyphs(program, top.get(KEYS.partOfGlyph)?.[0] ?? 0) : () => 0;
  const fontDicts = isNumbered ? readIndex(program, top.get(KEYS.parts)?.[0] ?? 0) : undefined;
  const parts = new Map<number, ReturnType<typeof readPart>>();
  // Parts are read when a glyph first needs them and then kept. A font without numbered glyphs has
  // a single part, whose private dictionary hangs on the top dictionary itself.
  function partAt(index: number) {
    const part = parts.get(index) ?? readPart(program, fontDicts ? readDict(fontDicts.item(index)) : top);
    parts.set(index, part);
    return part;
  }
  const scale = top.get(KEYS.matrix)?.[0];
  /** A font of several parts may scale in each, in the whole or in both. */
  const scaleOf = (part: ReturnType<typeof readPart>) =>
    fontDicts && part.scale !== undefined ? part.scale * (scale ?? 1) : (scale ?? 0.001);

  return {
    glyphCount,
    widthOf(glyph) {
      const part = partAt(partOf(glyph));
      const own = widthIn(shapes.item(glyph), part.subroutines, shared);
      if (own === undefined) return undefined;
      // A shape gives its width as a difference from nearWidth, or leaves it out to mean
      // usualWidth. With a nearWidth of 500, a 20 in the shape and a scale of 0.001, the result is
      // 520.
      const units = own === 'usual' ? part.usualWidth : part.nearWidth + own;
      return units * 1000 * scaleOf(part);
    },
    // All or nothing: a single glyph whose width can't be replaced makes the whole result
    // undefined, so that no program comes out with only some of the widths.
    withWidths(widths) {
      const changed = Array.from({ length: glyphCount }, (_, glyph) => {
        const [shape, width] = [shapes.item(glyph), widths.get(glyph)];
        if (width === undefined) return shape;
        const part = partAt(partOf(glyph));
        const own = widthIn(shape, part.subroutines, shared);
        // A width within a subroutine is that of other glyphs too.
        const { operation, count } = beginning(shape);
        // With fewer than two numbers before the call, the one there is the subroutine's own
        // number, so a width that was found must come from inside it. Changing it there would
        // change other glyphs.
        const isShared = count < 2 && (operation === CALL_OWN || operation === CALL_SHARED);
        if (own === undefined || (own !== 'usual' && isShared)) return undefined;
        // A shape without a width keeps all its bytes and gets one put before them; otherwise its
        // first number is dropped and replaced.
        const rest = own === 'usual' ? shape : shape.subarray(endOfNumber(shape, 0));
        // The reverse of widthOf: for 520 at a scale of 0.001 and a nearWidth of 500 this gives
        // 20, written as the bytes 28, 0, 20. Two bytes hold -32768 to 32767.
        const units = Math.round(width / 1000 / scaleOf(part) - part.nearWidth);
        return joinBytes([Uint8Array.of(28, units >> 8, units), rest]);
      });
      return changed.includes(undefined) ? undefined : withShapes(program, topBytes, changed as Uint8Array[]);
    },
    isBlank: glyph => beginning(shapes.item(glyph)).operation === END,
    glyphNamed: name => glyphOfName.get(name),
    // Without CIDs of its own, the font takes the CID as the number of the glyph.
    glyphOfCid: cid => (isNumbered ? glyphOfId.get(cid) : cid < glyphCount ? cid : undefined),
    names: names.slice(1).filter(name => name !== undefined),
    cids: isNumbered ? ids.slice(1) : Array.from({ length: glyphCount - 1 }, (_, index) => index + 1),
  };
}

let ofStandardEncoding: string[] | undefined;
function standardNames() {
  ofStandardEncoding ??= baseEncoding('StandardEncoding').filter(name => name !== undefined);
  return ofStandardEncoding;
}

function readPart(program: Uint8Array, dict: Dict) {
  const [size = 0, at = 0] = dict.get(KEYS.private) ?? [];
  const own = readDict(program.subarray(at, at + size));
  // This place counts from the start of the private dictionary, unlike that of the dictionary,
  // which counts from the start of the program.
  const subroutines = own.get(KEYS.subroutines)?.[0];
  return {
    usualWidth: own.get(KEYS.usualWidth)?.[0] ?? 0,
    nearWidth: own.get(KEYS.nearWidth)?.[0] ?? 0,
    subroutines: subroutines ? readIndex(program, at + subroutines) : undefined,
    scale: dict.get(KEYS.matrix)?.[0],
  };
}

/** Which part of the font each glyph belongs to. */
function partsOfGlyphs(program: Uint8Array, at: number): (glyph: number) => number {
  // Format 0 has one byte for each glyph. The other branch reads ranges of three bytes: the first
  // glyph in two, then the part.
  if (program[at] === 0) return glyph => program[at + 1 + glyph] ?? 0;
  const count = bytesToNumber(program, at + 1, at + 3);
  const firstOf = (range: number) => bytesToNumber(program, at + 3 + 3 * range, at + 5 + 3 * range);
  return glyph => {
    // Ranges are sorted by first glyph, and low stays at one that begins at or before the glyph.
    // With ranges from 0, 10 and 40, glyph 12 tries 10, then 40, and ends at the second range.
    let [low, high] = [0, count];
    while (high - low > 1) {
      const middle = (low + high) >> 1;
      if (firstOf(middle) <= glyph) low = middle;
      else high = middle;
    }
    return program[at + 5 + 3 * low] ?? 0;
  };
}

type Dict = ReadonlyMap<number, number[]>;

/**
 * Numbers come before the operator they belong to, so they are gathered until a byte up to 21
 * claims them. An operator that comes twice keeps its last numbers.
 */
export function readDict(dict: Uint8Array): Dict {
  const entries = new Map<number, number[]>();
  let values: number[] = [];
  for (let at = 0; at < dict.length; ) {
    const byte = dict[at++] as number;
    if (byte <= 21) {
      entries.set(byte === 12 ? 0xc00 + (dict[at++] ?? 0) : byte, values);
      values = [];
    } else if (byte === 30) {
      let digits = '';
      while (at < dict.length && !digits.includes('f')) digits += (dict[at++] as number).toString(16).padStart(2, '0');
      // Each half byte is a digit or a sign, and f ends the number: 0a 00 1f is read as 0a001 and
      // becomes 0.001.
      const written = digits
        .replace(/f.*/, '')
        .replace(/[a-e]/g, digit => ({ a: '.', b: 'e', c: 'e-', e: '-' })[digit] ?? '');
      values.push(Number(written));
    } else {
      const number = readNumber(dict, at - 1);
      values.push(number.value);
      at = number.end;
    }
  }
  return entries;
}

/** A whole number, as dictionaries and shapes both write it. */
function readNumber(bytes: Uint8Array, at: number) {
  // Callers have to keep operators away from here. In shapes 29 calls a subroutine instead of
  // starting a number, so they pass on only 28 and bytes from 32.
  const [byte = 0, next = 0] = bytes.subarray(at, at + 2);
  // Shifting up and back carries the sign: ff 38 is 65336 without it and -200 with it.
  if (byte === 28) return { value: (bytesToNumber(bytes, at + 1, at + 3) << 16) >> 16, end: at + 3 };
  if (byte === 29) return { value: bytesToNumber(bytes, at + 1, at + 5) | 0, end: at + 5 };
  if (byte < 247) return { value: byte - 139, end: at + 1 };
  if (byte < 251) return { value: (byte - 247) * 256 + next + 108, end: at + 2 };
  return { value: -(byte - 251) * 256 - next - 108, end: at + 2 };
}

/** How many numbers the operator that begins a shape needs itself: one more is the width. */
const NEEDED: Readonly<Record<number, number>> = { 4: 1, 21: 2, 22: 1, 14: 0 };
/**
 * Hints take their numbers in pairs, so an odd count shows that a width stands first.
 */
const HINTS = [1, 3, 18, 19, 20, 23];
const [CALL_OWN, RETURN, END, CALL_SHARED, FIXED] = [10, 11, 14, 29, 255];

/** The first operator of a shape, and how many numbers stand before it. */
function beginning(shape: Uint8Array) {
  // Looks only at the shape's own bytes and doesn't enter subroutines; the operation is undefined
  // when the bytes end first.
  let [at, count] = [0, 0];
  for (; at < shape.length && (shape[at] === 28 || (shape[at] as number) >= 32); count++) at = endOfNumber(shape, at);
  return { operation: shape[at], count };
}

const endOfNumber = (shape: Uint8Array, at: number) => (shape[at] === FIXED ? at + 5 : readNumber(shape, at).end);

/**
 * The new shapes come after all else, and the dictionary at the beginning leads there, if it has room for their place.
 */
function withShapes(program: Uint8Array, top: Uint8Array, shapes: readonly Uint8Array[]): Uint8Array | undefined {
  // Marks where the numbers of the current operator begin, so that at the end of the loop it
  // points to the place of the shapes. Numbers are skipped whole, since a byte within one may
  // equal the key.
  let start = 0;
  for (let at = 0; top[at] !== KEYS.shapes; ) {
    const byte = top[at];
    if (byte === undefined) return undefined;
    if (byte <= 21) {
      at += byte === 12 ? 2 : 1;
      start = at;
    } else at = byte === 30 ? endOfReal(top, at) : readNumber(top, at).end;
  }
  const place = program.length;
  // Works only while top is a view into the same buffer as program, as its offset there is the
  // difference of the two.
  const begin = top.byteOffset - program.byteOffset + start;
  const written = program.slice();
  const view = viewOf(written);
  // The number must keep its length, or all places after it would shift. Four bytes always have
  // room, two only below 0x8000, and shorter forms are given up.
  if (top[start] === 29) view.setInt32(begin + 1, place);
  else if (top[start] === 28 && place < 0x8000) view.setInt16(begin + 1, place);
  else return undefined;

  const list = new DataView(new ArrayBuffer(3 + 4 * (shapes.length + 1)));
  list.setUint16(0, shapes.length);
  list.setUint8(2, 4);
  // Places in such a list count from 1, and one more than there are shapes is needed to tell where
  // the last ends. Shapes of 3 and 5 bytes give 1, 4 and 9, the last written for the empty shape
  // added here.
  let end = 1;
  for (const [glyph, shape] of [...shapes, new Uint8Array()].entries()) {
    list.setUint32(3 + 4 * glyph, end);
    end += shape.length;
  }
  return joinBytes([written, new Uint8Array(list.buffer), ...shapes]);
}

/** The digits of a real number end with a half byte of ones. */
function endOfReal(dict: Uint8Array, start: number) {
  let at = start + 1;
  while (at < dict.length && (dict[at] as number) >> 4 !== 15 && ((dict[at] as number) & 15) !== 15) at++;
  return at + 1;
}

/** What a shape says of its width, which is the first of its numbers when there is one too many. */
function widthIn(shape: Uint8Array, own: Index | undefined, shared: Index): number | 'usual' | undefined {
  // Shared by all nested runs, because a subroutine may leave numbers for the operator that comes
  // after its call.
  const stack: number[] = [];
  /** Undefined where nothing has been drawn yet. */
  function run(bytes: Uint8Array, depth: number): { width: number | 'usual' | undefined } | undefined {
    for (let at = 0; at < bytes.length; ) {
      const byte = bytes[at] as number;
      if (byte === FIXED) {
        // Sixteen bits stand after the point: 00 01 80 00 is 98304, and so 1.5.
        stack.push((bytesToNumber(bytes, at + 1, at + 5) | 0) / 65536);
        at += 5;
      } else if (byte === 28 || byte >= 32) {
        const number = readNumber(bytes, at);
        stack.push(number.value);
        at = number.end;
      } else if (byte === CALL_OWN || byte === CALL_SHARED) {
        const index = byte === CALL_OWN ? own : shared;
        // The limit on depth ends subroutines that call themselves; the width then counts as
        // unknown.
        if (!index || depth > 10) return { width: undefined };
        // Calls are stored less this amount, which depends on the length of the list: with fewer
        // than 1240 subroutines, -107 calls the first.
        const bias = index.count < 1240 ? 107 : index.count < 33900 ? 1131 : 32768;
        const found = run(index.item((stack.pop() ?? 0) + bias), depth + 1);
        if (found) return found;
        at++;
      } else if (byte === RETURN) {
        return undefined;
      } else {
        const needed = HINTS.includes(byte) ? stack.length & ~1 : NEEDED[byte];
        if (needed === undefined) return { width: undefined };
        // An accented letter made of two others names them here.
        const isComposed = byte === END && stack.length >= 4;
        // Five numbers before a hint need four, so the first is the width; four mean the usual
        // width.
        const width = stack.length > (isComposed ? 4 : needed) ? stack[0] : 'usual';
        return { width };
      }
    }
    return undefined;
  }
  return run(shape, 0)?.width;
}
