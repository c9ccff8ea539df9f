// Glyphs of a Type 1 program (Adobe Type 1 Font Format), which lists them by their names.
import { joinBytes } from '../../../../shared/joinBytes';
import { fromHex, latin1, latin1Bytes } from '../../../pdf/strings';
import { OF_PROGRAM, OF_SHAPES, turn } from '../../../redaction/fonts/type1Letters';
import type { GlyphProgram } from './glyphProgram';

/**
 * The number 12 has two meanings: as a first byte it announces a two-byte operator, and right
 * after that byte it divides.
 */
const [WIDTH, ESCAPE, WIDTH_BOTH_WAYS, DIVIDE, END] = [13, 12, 7, 12, 14];

/**
 * Takes the scale from the plain head, then decrypts what follows eexec and walks the entries of
 * CharStrings. Shapes stay encrypted until a width or blankness is asked for. Throws when the mark
 * isn't in the first 65536 bytes, or when the list or its entries are missing.
 */
export function type1Program(program: Uint8Array): GlyphProgram {
  const head = latin1(program.subarray(0, 65536));
  const mark = /eexec(?:\r\n|\s)/.exec(head);
  if (!mark) throw new Error('a Type 1 font without its second part');
  const text = latin1(turn(encryptedPart(program.subarray(mark.index + mark[0].length)), OF_PROGRAM));
  const list = text.indexOf('/CharStrings');
  if (list < 0) throw new Error('a Type 1 font without letters');
  const scale = Number(/\/FontMatrix\s*\[\s*([\d.eE+-]+)/.exec(head)?.[1] ?? 0.001);
  // Below zero, shapes aren't encrypted.
  const skipped = Number(/\/lenIV\s+(-?\d+)/.exec(text)?.[1] ?? 4);

  const shapes = new Map<string, Uint8Array>();
  // Sticky, so it matches only where an entry is expected. With "/A 20 RD " at 100, the bytes
  // start at 109 and the next search at 129: a slash inside the binary bytes is never taken for a
  // name.
  const entry = /\/(\S+)\s+(\d+)\s+\S+ /y;
  for (let at = text.indexOf('/', list + 1); at >= 0; at = text.indexOf('/', entry.lastIndex)) {
    entry.lastIndex = at;
    const [written, name = '', length] = entry.exec(text) ?? [];
    if (!written) break;
    const start = at + written.length;
    entry.lastIndex = start + Number(length);
    shapes.set(name, latin1Bytes(text.slice(start, Math.min(start + 32, entry.lastIndex))));
  }
  if (shapes.size === 0) throw new Error('a Type 1 font without letters');

  const names = [...shapes.keys()].filter(name => name !== '.notdef');
  // Glyph 0 is .notdef even if the program lists it later or not at all; a name without a shape
  // gives an empty one.
  const order = ['.notdef', ...names];
  const places = new Map(order.map((name, glyph) => [name, glyph]));
  function shapeOf(glyph: number) {
    const shape = shapes.get(order[glyph] ?? '') ?? new Uint8Array();
    return skipped < 0 ? shape : turn(shape, OF_SHAPES).subarray(skipped);
  }
  return {
    glyphCount: order.length,
    isBlank(glyph) {
      // A blank shape ends right after its width operator, as in 13 14 or 12 7 14. One of fewer
      // than two bytes counts as blank too.
      const [last, end] = shapeOf(glyph).subarray(-2);
      return end === undefined || (end === END && (last === WIDTH || last === WIDTH_BOTH_WAYS));
    },
    widthOf(glyph) {
      const width = widthIn(shapeOf(glyph));
      // Brings the width to thousandths of the font size: 1024 units at a scale of 0.00048828125
      // give 500.
      return width === undefined ? undefined : width * 1000 * scale;
    },
    withWidths(widths) {
      const unitsOf = new Map(Array.from(widths, ([glyph, width]) => [order[glyph], width / 1000 / scale]));
      return withWidths(program, unitsOf, skipped);
    },
    glyphNamed: name => places.get(name),
    glyphOfCid: () => undefined,
    names,
    cids: [],
  };
}

/** Old programs write it in hexadecimal digits. */
function encryptedPart(part: Uint8Array): Uint8Array {
  const beginning = latin1(part.subarray(0, 8));
  // Binary input comes back as the same object, by which withWidths tells it from hexadecimal.
  return /^[\da-fA-F\s]{8}$/.test(beginning) ? fromHex(latin1(part)) : part;
}

/** Where its second part, which is encrypted, begins and ends. */
export function encryptedPlace(program: Uint8Array): { start: number; end: number } | undefined {
  const text = latin1(program);
  const mark = /eexec(?:\r\n|\s)/.exec(text);
  if (!mark) return undefined;
  const start = mark.index + mark[0].length;
  let end = text.lastIndexOf('cleartomark');
  // The zeros and white space before cleartomark are padding outside the encrypted part.
  while (end > start && /[0\s]/.test(text[end - 1] ?? '')) end--;
  return { start, end: end < 0 ? program.length : end };
}

/**
 * Copies the decrypted text, replacing only the entries whose widths are given. Gives undefined,
 * never a half-changed program, when one of them can't be rewritten.
 */
function withWidths(program: Uint8Array, widths: ReadonlyMap<string | undefined, number>, skipped: number) {
  const { start, end } = encryptedPlace(program) ?? { start: 0, end: 0 };
  const part = program.subarray(start, end);
  const text = latin1(turn(part, OF_PROGRAM));
  const pieces: string[] = [];
  let copied = text.indexOf('/CharStrings') + 1;
  if (copied === 0 || skipped < 0 || encryptedPart(part) !== part) return undefined;
  pieces.push(text.slice(0, copied));
  const entry = /\/(\S+)\s+(\d+)(\s+\S+ )/y;
  for (let at = text.indexOf('/', copied); at >= 0; at = text.indexOf('/', entry.lastIndex)) {
    entry.lastIndex = at;
    const [written, name = '', length, reading] = entry.exec(text) ?? [];
    if (!written) break;
    const from = at + written.length;
    entry.lastIndex = from + Number(length);
    const width = widths.get(name);
    // This entry isn't lost: the next slice from `copied`, or the last one, takes it along.
    if (width === undefined) continue;
    const shape = turn(latin1Bytes(text.slice(from, entry.lastIndex)), OF_SHAPES);
    // With 4 leading bytes, a bearing of 0 (139) ends at 5 and a width of 500 (248 136) at 7,
    // where operator 13 must stand. A width made by division fails this test.
    const bearing = endOfNumber(shape, skipped);
    const before = endOfNumber(shape, bearing);
    if (shape[before] !== WIDTH) return undefined;
    // The new number takes five bytes, so the entry's length has to be written anew.
    const changed = joinBytes([shape.subarray(0, bearing), writtenNumber(Math.round(width)), shape.subarray(before)]);
    pieces.push(
      text.slice(copied, at),
      `/${name} ${changed.length}${reading}`,
      latin1(turn(changed, OF_SHAPES, false)),
    );
    copied = entry.lastIndex;
  }
  // Each encrypted byte depends on those before it, so all that follows a change must be encrypted
  // again.
  const turned = turn(latin1Bytes([...pieces, text.slice(copied)].join('')), OF_PROGRAM, false);
  return joinBytes([program.subarray(0, start), turned, program.subarray(end)]);
}

function endOfNumber(shape: Uint8Array, at: number) {
  const byte = shape[at] ?? 0;
  // An operator, or the end of the shape, is no number: the position stays.
  return at + (byte < 32 ? 0 : byte < 247 ? 1 : byte < 255 ? 2 : 5);
}

/**
 * The array keeps the low eight bits of each value: 500 becomes 255 0 0 1 244.
 */
const writtenNumber = (value: number) => Uint8Array.of(255, value >> 24, value >> 16, value >> 8, value);

/** Every shape begins with its width. */
function widthIn(shape: Uint8Array): number | undefined {
  // Operands count from the bottom: 13 follows bearing and width, while 12 7 follows two bearings
  // and two widths, of which the horizontal is third.
  const stack: number[] = [];
  for (let at = 0; at < shape.length; ) {
    const [byte = 0, next = 0] = shape.subarray(at, at + 2);
    if (byte === WIDTH) return stack[1];
    if (byte === ESCAPE && next === WIDTH_BOTH_WAYS) return stack[2];
    if (byte === ESCAPE && next === DIVIDE) {
      const [above = 0, below = 1] = stack.splice(-2);
      stack.push(above / below);
      at += 2;
    } else if (byte < 32) {
      return undefined;
    } else if (byte === 255) {
      stack.push(
        ((shape[at + 1] ?? 0) << 24) |
          ((shape[at + 2] ?? 0) << 16) |
          ((shape[at + 3] ?? 0) << 8) |
          (shape[at + 4] ?? 0),
      );
      at += 5;
    } else if (byte < 247) {
      stack.push(byte - 139);
      at++;
    } else {
      // 248 136 gives 256 + 136 + 108 = 500, and 252 136 gives -500.
      stack.push(byte < 251 ? (byte - 247) * 256 + next + 108 : -(byte - 251) * 256 - next - 108);
      at += 2;
    }
  }
  return undefined;
}
