import { Inflate } from 'fflate';

/** A file in the archive, still packed. */
export interface ZipEntry {
  name: string;
  packed: Uint8Array;
  deflated: boolean;
  /** What the directory says of it. */
  record: Uint8Array;
}

const END = 0x06054b50;
const END_SIZE = 22;
const LONGEST_COMMENT = 0xffff;
const LISTED = 0x02014b50;
const LISTED_SIZE = 46;
const LOCAL_SIZE = 30;
/** Stands for a number that doesn't fit, and follows in 64 bits. */
const IN_64_BITS = 0xffffffff;
const ENCRYPTED = 1;
/** Unfolds to 4 MB at most. */
const PIECE = 4 * 1024;

/** What the archive lists. Nothing when it is none, or when its end is missing. */
export function zipEntries(bytes: Uint8Array): ZipEntry[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const entries: ZipEntry[] = [];
  try {
    let at = directoryOf(view);
    while (view.getUint32(at, true) === LISTED) {
      const [name, extra, comment] = [28, 30, 32].map(field => view.getUint16(at + field, true)) as Three;
      const end = at + LISTED_SIZE + name + extra;
      const long = longNumbers(view, at + LISTED_SIZE + name, end);
      const number = (field: number) => {
        const short = view.getUint32(at + field, true);
        return short === IN_64_BITS ? long() : short;
      };
      // In the order in which the long ones follow.
      number(24);
      const [size, local] = [number(20), number(42)];
      const start = local + LOCAL_SIZE + view.getUint16(local + 26, true) + view.getUint16(local + 28, true);
      const method = view.getUint16(at + 10, true);
      if (!(view.getUint16(at + 8, true) & ENCRYPTED) && (method === 0 || method === 8)) {
        entries.push({
          name: new TextDecoder().decode(bytes.subarray(at + LISTED_SIZE, at + LISTED_SIZE + name)),
          packed: bytes.subarray(start, start + size),
          deflated: method === 8,
          record: bytes.subarray(at, end + comment),
        });
      }
      at = end + comment;
    }
  } catch {
    // Numbers that lead out of the file: what came before them is there.
  }
  return entries;
}

type Three = [number, number, number];

export const entriesByName = (bytes: Uint8Array): ReadonlyMap<string, ZipEntry> =>
  new Map(zipEntries(bytes).map(entry => [entry.name, entry]));

/** Where the list begins; beyond the file when there is none. */
function directoryOf(view: DataView): number {
  const last = view.byteLength - END_SIZE;
  for (let at = last; at >= Math.max(0, last - LONGEST_COMMENT); at--) {
    if (view.getUint32(at, true) !== END) continue;
    const start = view.getUint32(at + 16, true);
    // The place of the larger end stands just before the small one.
    return start === IN_64_BITS ? long(view, long(view, at - 12) + 48) : start;
  }
  return view.byteLength;
}

const long = (view: DataView, at: number) => Number(view.getBigUint64(at, true));

function longNumbers(view: DataView, start: number, end: number) {
  let at = start;
  while (at < end && view.getUint16(at, true) !== 1) at += 4 + view.getUint16(at + 2, true);
  at += 4;
  return () => {
    at += 8;
    return long(view, at - 8);
  };
}

/** Its bytes piece by piece, so that whoever takes them can stop. Throws where they are damaged. */
export function* unpacked({ packed, deflated }: ZipEntry): Generator<Uint8Array> {
  if (!deflated) return yield packed;
  let parts: Uint8Array[] = [];
  const inflater = new Inflate(part => parts.push(part));
  for (let at = 0; at < packed.length; at += PIECE) {
    inflater.push(packed.subarray(at, at + PIECE));
    yield* parts;
    parts = [];
  }
}
