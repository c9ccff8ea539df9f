import { Inflate } from 'fflate';

/** A file in the archive, still packed. */
export interface ZipEntry {
  packed: Uint8Array;
  deflated: boolean;
}

const END = 0x06054b50;
const END_SIZE = 22;
const LONGEST_COMMENT = 0xffff;
const LISTED = 0x02014b50;
const LISTED_SIZE = 46;
const LOCAL_SIZE = 30;
const ENCRYPTED = 1;
/** Unfolds to 4 MB at most. */
const PIECE = 4 * 1024;

/** What the archive lists, by name. None when it is no archive, or when its end is missing. */
export function zipEntries(bytes: Uint8Array): Map<string, ZipEntry> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const entries = new Map<string, ZipEntry>();
  const end = endOf(view);
  if (end === undefined) return entries;

  const names = new TextDecoder();
  let at = view.getUint32(end + 16, true);
  while (at + LISTED_SIZE <= end && view.getUint32(at, true) === LISTED) {
    const [flags, method] = [view.getUint16(at + 8, true), view.getUint16(at + 10, true)];
    const size = view.getUint32(at + 20, true);
    const [name, extra, comment] = [28, 30, 32].map(field => view.getUint16(at + field, true)) as [
      number,
      number,
      number,
    ];
    const local = view.getUint32(at + 42, true);
    if (!(flags & ENCRYPTED) && (method === 0 || method === 8) && local + LOCAL_SIZE <= end) {
      const start = local + LOCAL_SIZE + view.getUint16(local + 26, true) + view.getUint16(local + 28, true);
      const text = names.decode(bytes.subarray(at + LISTED_SIZE, at + LISTED_SIZE + name));
      entries.set(text, { packed: bytes.subarray(start, start + size), deflated: method === 8 });
    }
    at += LISTED_SIZE + name + extra + comment;
  }
  return entries;
}

function endOf(view: DataView) {
  const last = view.byteLength - END_SIZE;
  for (let at = last; at >= Math.max(0, last - LONGEST_COMMENT); at--) if (view.getUint32(at, true) === END) return at;
  return undefined;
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
