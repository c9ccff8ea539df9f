// Glyphs of an embedded program in the Compact Font Format (Adobe Technical Note 5176).
import { bytesToNumber } from '../../pdf/strings';

const END_OF_SHAPE = 14;

/** From two others, which four numbers before the end name and place. */
function isPutTogether(shape: Uint8Array): boolean {
  let count = 0;
  for (let at = 0; at < shape.length; count++) {
    const byte = shape[at] as number;
    if (byte < 32 && byte !== 28) return byte === END_OF_SHAPE && count >= 4;
    at += byte === 28 ? 3 : byte < 247 ? 1 : byte < 255 ? 2 : 5;
  }
  return false;
}

/** The same program with these glyphs empty and without names. All else stays at its place. */
export function emptyShapes(
  program: Uint8Array,
  { shapes, charset }: { shapes: number; charset: number },
  gone: ReadonlySet<number>,
): Uint8Array {
  const left = program.slice();
  const count = bytesToNumber(program, shapes, shapes + 2);
  const size = program[shapes + 2] ?? 0;
  const placeOf = (glyph: number) => shapes + 3 + glyph * size;
  const start = placeOf(count + 1) - 1;
  const offset = (glyph: number) => bytesToNumber(program, placeOf(glyph), placeOf(glyph) + size);

  let end = 1;
  for (let glyph = 0; glyph <= count; glyph++) {
    for (let byte = 0; byte < size; byte++) left[placeOf(glyph) + byte] = end >>> (8 * (size - 1 - byte));
    if (glyph === count) break;
    const shape = program.subarray(start + offset(glyph), start + offset(glyph + 1));
    if (!gone.has(glyph) && isPutTogether(shape)) throw new Error('a compact font whose letters are put together');
    const kept = gone.has(glyph) && shape.length ? Uint8Array.of(END_OF_SHAPE) : shape;
    left.set(kept, start + end);
    end += kept.length;
  }
  // Only the plainest list has a place for each name; the others tell ranges.
  const isPlain = charset > 2 && program[charset] === 0;
  for (const glyph of isPlain ? gone : []) left.fill(0, charset + 2 * glyph - 1, charset + 2 * glyph + 1);
  return left.fill(0, start + end, start + offset(count));
}
