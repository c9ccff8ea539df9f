// The encoding that a Compact Font Format program holds itself (Adobe Technical Note 5176).
import { bytesToNumber, latin1 } from '../pdf/strings';

/** The predefined glyph names from number 150 on, as far as text fonts use them; those before are StandardEncoding's. */
const LATIN_NAMES =
  `onesuperior logicalnot mu trademark Eth onehalf plusminus Thorn onequarter divide brokenbar degree thorn
  threequarters twosuperior registered minus eth multiply threesuperior copyright Aacute Acircumflex Adieresis Agrave Aring
  Atilde Ccedilla Eacute Ecircumflex Edieresis Egrave Iacute Icircumflex Idieresis Igrave Ntilde Oacute Ocircumflex
  Odieresis Ograve Otilde Scaron Uacute Ucircumflex Udieresis Ugrave Yacute Ydieresis Zcaron aacute acircumflex adieresis
  agrave aring atilde ccedilla eacute ecircumflex edieresis egrave iacute icircumflex idieresis igrave ntilde oacute
  ocircumflex odieresis ograve otilde scaron uacute ucircumflex udieresis ugrave yacute ydieresis zcaron`.split(/\s+/);
const LIGATURES: Readonly<Record<number, string>> = { 266: 'ff', 267: 'ffi', 268: 'ffl' };
const FIRST_OWN_NAME = 391;

/** Keys of the top dictionary. */
const [CHARSET, ENCODING, CHAR_STRINGS] = [15, 16, 17];
/** The key of a program whose glyphs have numbers in place of names. */
const NUMBERED = '\x0c\x1e';

/** Where the lists of shapes and of names stand in a program, and what the second gives each glyph. */
export function cffGlyphs(program: Uint8Array, standardNames: readonly string[]) {
  const { top, strings } = readParts(program);
  const [charset = 0, shapes = 0] = [CHARSET, CHAR_STRINGS].map(key => readOffsets(top).get(key));
  const ids = readCharset(program, charset, bytesToNumber(program, shapes, shapes + 2));
  const isNumbered = latin1(top).includes(NUMBERED);
  return { shapes, charset, ids, names: ids.map(createNames(strings, standardNames)), isNumbered };
}

/** Glyph names by code; empty when the program uses a predefined encoding. `standardNames` are StandardEncoding's. */
export function cffEncoding(program: Uint8Array, standardNames: readonly string[]): Map<number, string> {
  const read = (at: number, bytes: number) => bytesToNumber(program, at, at + bytes);
  const parts = readParts(program);
  const top = readOffsets(parts.top);
  const encoding = new Map<number, string>();
  let at = top.get(ENCODING) ?? 0;
  if (read(0, 1) !== 1 || at <= 1) return encoding;

  const nameOf = createNames(parts.strings, standardNames);
  function assign(code: number, id = 0) {
    const name = nameOf(id);
    if (name && code <= 255) encoding.set(code, name);
  }

  const ids = readCharset(program, top.get(CHARSET) ?? 0, read(top.get(CHAR_STRINGS) ?? 0, 2));
  const format = read(at++, 1);
  const inRanges = (format & 127) === 1;
  for (let count = read(at++, 1), glyph = 1; count > 0; count--) {
    const first = read(at++, 1);
    const last = first + (inRanges ? read(at++, 1) : 0);
    for (let code = first; code <= last; code++) assign(code, ids[glyph++]);
  }
  // Further codes for glyphs that have one already.
  for (let count = format & 128 ? read(at++, 1) : 0; count > 0; count--, at += 3) assign(read(at, 1), read(at + 1, 2));
  return encoding;
}

export function readParts(program: Uint8Array) {
  const fontNames = readIndex(program, program[2] ?? 0);
  const tops = readIndex(program, fontNames.end);
  const strings = readIndex(program, tops.end);
  return { top: tops.item(0), strings, end: strings.end };
}

export function createNames(strings: ReturnType<typeof readIndex>, standardNames: readonly string[]) {
  const predefined = ['', ...standardNames, ...LATIN_NAMES];
  return (id: number) =>
    id < FIRST_OWN_NAME ? (predefined[id] ?? LIGATURES[id]) : latin1(strings.item(id - FIRST_OWN_NAME));
}

/** The number of each glyph's name. */
export function readCharset(program: Uint8Array, offset: number, glyphCount: number): number[] {
  if (offset <= 2) return offset === 0 ? Array.from({ length: 229 }, (_, id) => id) : [];
  const lengthBytes = program[offset] ?? 0;
  const ids = [0];
  for (let at = offset + 1; ids.length < glyphCount && lengthBytes <= 2; at += 2 + lengthBytes) {
    const first = bytesToNumber(program, at, at + 2);
    const further = bytesToNumber(program, at + 2, at + 2 + lengthBytes);
    for (let step = 0; step <= further; step++) ids.push(first + step);
  }
  return ids;
}

/** A list of byte strings. */
export function readIndex(program: Uint8Array, start: number) {
  const count = bytesToNumber(program, start, start + 2);
  const size = program[start + 2] ?? 0;
  const table = start + 3;
  const offset = (index: number) =>
    table + (count + 1) * size - 1 + bytesToNumber(program, table + index * size, table + (index + 1) * size);
  return {
    count,
    end: count === 0 ? start + 2 : offset(count),
    item: (index: number) => (index < count ? program.subarray(offset(index), offset(index + 1)) : new Uint8Array()),
  };
}

/** The entries of a dictionary whose last operand is a whole number that is not negative; the others are no use here. */
function readOffsets(dict: Uint8Array): Map<number, number> {
  const entries = new Map<number, number>();
  let value = 0;
  for (let at = 0; at < dict.length; ) {
    const byte = dict[at++] as number;
    const following = byte === 29 ? 4 : byte === 28 ? 2 : byte === 12 || byte >= 247 ? 1 : 0;
    const rest = bytesToNumber(dict, at, at + following);
    at += following;
    if (byte <= 21) entries.set(byte, value);
    else if (byte === 30) while (at < dict.length && ((dict[at++] as number) & 15) !== 15);
    else value = byte < 32 ? rest : byte < 247 ? byte - 139 : (byte - 247) * 256 + rest + 108;
  }
  return entries;
}
