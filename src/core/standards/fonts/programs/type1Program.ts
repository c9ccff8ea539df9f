// Glyphs of a Type 1 program (Adobe Type 1 Font Format), which lists them by their names.
import { fromHex, latin1, latin1Bytes } from '../../../pdf/strings';
import { OF_PROGRAM, OF_SHAPES, turn } from '../../../redaction/fonts/type1Letters';
import type { GlyphProgram } from './glyphProgram';

const [WIDTH, ESCAPE, WIDTH_BOTH_WAYS, DIVIDE] = [13, 12, 7, 12];

export function type1Program(program: Uint8Array): GlyphProgram {
  const head = latin1(program.subarray(0, 65536));
  const mark = /eexec(?:\r\n|\s)/.exec(head);
  if (!mark) throw new Error('a Type 1 font without its second part');
  const text = latin1(turn(encryptedPart(program.subarray(mark.index + mark[0].length)), OF_PROGRAM));
  const list = text.indexOf('/CharStrings');
  if (list < 0) throw new Error('a Type 1 font without letters');
  const scale = Number(/\/FontMatrix\s*\[\s*([\d.eE+-]+)/.exec(head)?.[1] ?? 0.001);
  const skipped = Number(/\/lenIV\s+(\d+)/.exec(text)?.[1] ?? 4);

  const shapes = new Map<string, Uint8Array>();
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
  const order = ['.notdef', ...names];
  const places = new Map(order.map((name, glyph) => [name, glyph]));
  return {
    glyphCount: order.length,
    widthOf(glyph) {
      const width = widthIn(turn(shapes.get(order[glyph] ?? '') ?? new Uint8Array(), OF_SHAPES).subarray(skipped));
      return width === undefined ? undefined : width * 1000 * scale;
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
  return /^[\da-fA-F\s]{8}$/.test(beginning) ? fromHex(latin1(part)) : part;
}

/** Every shape begins with its width. */
function widthIn(shape: Uint8Array): number | undefined {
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
      stack.push(byte < 251 ? (byte - 247) * 256 + next + 108 : -(byte - 251) * 256 - next - 108);
      at += 2;
    }
  }
  return undefined;
}
