// Letters of an embedded Type 1 program (Adobe Type 1 Font Format), which lists them by their names.
import { latin1, latin1Bytes } from '../../pdf/strings';

export const [OF_PROGRAM, OF_SHAPES] = [55665, 4330];
/** Ends the shape of a letter that is put together from two others. */
const PUT_TOGETHER = '\x0c\x06';

/** In which the second part is written, and each shape in it once more. */
export function turn(bytes: Uint8Array, key: number, isReading = true): Uint8Array {
  let state = key;
  return bytes.map(byte => {
    const turned = byte ^ (state >> 8);
    state = (((isReading ? byte : turned) + state) * 52845 + 22719) & 0xffff;
    return turned;
  });
}

/** The two parts of a program without these letters. Throws for one that is written in another way than most. */
export function withoutLetters(
  clear: Uint8Array,
  encrypted: Uint8Array,
  names: ReadonlySet<string>,
): [Uint8Array, Uint8Array] {
  const encoding = latin1(clear);
  const program = latin1(turn(encrypted, OF_PROGRAM));
  const list = /\/CharStrings\s+(\d+)/.exec(program);
  if (!list || !/eexec\s*$/.test(encoding)) throw new Error('a Type 1 font in other parts');

  const entry = /\/(\S+) (\d+) \S+ /y;
  const left: string[] = [];
  let copied = list.index + list[0].length;
  for (let at = program.indexOf('/', copied); at >= 0; at = program.indexOf('/', entry.lastIndex)) {
    entry.lastIndex = at;
    const [written, name = '', length] = entry.exec(program) ?? [];
    if (!written) break;
    const end = at + written.length + Number(length);
    entry.lastIndex = end;
    if (names.has(name)) {
      left.push(program.slice(copied, at));
      copied = program.indexOf('\n', end) + 1 || end;
    } else if (latin1(turn(latin1Bytes(program.slice(at + written.length, end)), OF_SHAPES)).endsWith(PUT_TOGETHER)) {
      throw new Error('a Type 1 font whose letters are put together');
    }
  }
  const count = `/CharStrings ${Number(list[1]) - left.length}`;
  const changed = [program.slice(0, list.index), count, ...left, program.slice(copied)].join('');
  const isGone = (line: string, name: string) => (names.has(name) ? '' : line);
  return [
    latin1Bytes(encoding.replace(/dup \d+ ?\/(\S+) put\s*/g, isGone)),
    turn(latin1Bytes(changed), OF_PROGRAM, false),
  ];
}
