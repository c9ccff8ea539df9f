import { joinBytes } from '../../shared/joinBytes';
import { SIGNATURE } from './readCfb';

const SECTOR = 512;
const MINI_SECTOR = 64;
/** Smaller streams lie together in one of the root. */
const MINI_BELOW = 4096;
const ENTRY_SIZE = 128;
const NUMBERS = SECTOR / 4;
const IN_HEADER = 109;

const FREE = 0xffffffff;
const END = 0xfffffffe;
const TABLE = 0xfffffffd;
const LIST = 0xfffffffc;

interface Entry {
  name: string;
  type: number;
  left: number;
  right: number;
  child: number;
  start: number;
  size: number;
}

const NO_ENTRY: Entry = { name: '', type: 0, left: FREE, right: FREE, child: FREE, start: 0, size: 0 };
const FOLDER = 1;
const STREAM = 2;
const ROOT = 5;

type Folder = Map<string, Folder | Uint8Array>;

/** A compound file of streams by their paths, as `readCfb` gives them. `classId` tells what it is a file of. */
export function writeCfb(streams: ReadonlyMap<string, Uint8Array>, classId = new Uint8Array(16)): Uint8Array {
  const file = createSpace(SECTOR);
  const small = createSpace(MINI_SECTOR);
  const root = { ...NO_ENTRY, name: 'Root Entry', type: ROOT };
  const entries = [root];

  /** Gives the entry in the middle of a folder's names, from which the others are found. */
  function add(folder: Folder): number {
    const ids = [...folder].sort(byName).map(([name, content]) => {
      const isStream = content instanceof Uint8Array;
      const space = isStream && content.length < MINI_BELOW ? small : file;
      return (
        entries.push(
          isStream
            ? { ...NO_ENTRY, name, type: STREAM, start: space.put(content), size: content.length }
            : { ...NO_ENTRY, name, type: FOLDER, child: add(content) },
        ) - 1
      );
    });
    const middle = (from: number, to: number): number => {
      const at = (from + to) >> 1;
      const entry = entries[ids[at] ?? -1];
      if (from === to || !entry) return FREE;
      entry.left = middle(from, at);
      entry.right = middle(at + 1, to);
      return ids[at] ?? FREE;
    };
    return middle(0, ids.length);
  }
  root.child = add(foldersOf(streams));
  const together = small.bytes();
  Object.assign(root, { start: file.put(together), size: together.length });
  const smallTables = Math.ceil(small.table.length / NUMBERS);
  const smallTable = file.put(numberBytes(padded(small.table, smallTables * NUMBERS)));
  while (entries.length % (SECTOR / ENTRY_SIZE)) entries.push({ ...NO_ENTRY });
  const directory = file.put(joinBytes(entries.map((entry, id) => entryBytes(entry, id === 0 ? classId : undefined))));

  // The table tells of its own sectors too, and of those that list them.
  let [tables, lists] = [0, 0];
  while (tables * NUMBERS < file.table.length + tables + lists) {
    tables++;
    lists = Math.ceil(Math.max(0, tables - IN_HEADER) / (NUMBERS - 1));
  }
  const firstTable = file.table.length;
  const firstList = firstTable + tables;
  file.table.push(...Array(tables).fill(TABLE), ...Array(lists).fill(LIST));
  const places = Array.from({ length: tables }, (_, rank) => firstTable + rank);
  const listBytes = Array.from({ length: lists }, (_, rank) => {
    const from = IN_HEADER + rank * (NUMBERS - 1);
    const listed = padded(places.slice(from, from + NUMBERS - 1), NUMBERS - 1);
    return numberBytes([...listed, rank + 1 < lists ? firstList + rank + 1 : END]);
  });

  const header = new Uint8Array(SECTOR);
  header.set(SIGNATURE);
  const view = new DataView(header.buffer);
  for (const [at, value] of [
    [24, 0x3e],
    [26, 3],
    [28, 0xfffe],
    [30, 9],
    [32, 6],
  ] as const) {
    view.setUint16(at, value, true);
  }
  const numbers = [tables, directory, 0, MINI_BELOW, smallTable, smallTables, lists ? firstList : END, lists];
  for (const [rank, value] of numbers.entries()) view.setUint32(44 + 4 * rank, value, true);
  header.set(numberBytes(padded(places.slice(0, IN_HEADER), IN_HEADER)), 76);
  return joinBytes([header, file.bytes(), numberBytes(padded(file.table, tables * NUMBERS)), ...listBytes]);
}

function foldersOf(streams: ReadonlyMap<string, Uint8Array>): Folder {
  const root: Folder = new Map();
  for (const [path, bytes] of streams) {
    const names = path.split('/');
    const name = names.pop() ?? '';
    let folder = root;
    for (const outer of names) {
      const known = folder.get(outer);
      const next: Folder = known instanceof Map ? known : new Map();
      folder.set(outer, next);
      folder = next;
    }
    folder.set(name, bytes);
  }
  return root;
}

/** The order in which readers look for a name: first by length, then without regard to case. */
function byName([a]: [string, unknown], [b]: [string, unknown]) {
  const [one, other] = [a.toUpperCase(), b.toUpperCase()];
  return a.length - b.length || (one < other ? -1 : Number(one > other));
}

/** Sectors, with the next one of each. */
function createSpace(sector: number) {
  const parts: Uint8Array[] = [];
  const table: number[] = [];
  return {
    table,
    /** Gives the first sector. */
    put(bytes: Uint8Array): number {
      const count = Math.ceil(bytes.length / sector);
      if (count === 0) return END;
      const start = table.length;
      for (let next = start + 1; next < start + count; next++) table.push(next);
      table.push(END);
      parts.push(bytes, new Uint8Array(count * sector - bytes.length));
      return start;
    },
    bytes: () => joinBytes(parts),
  };
}

const padded = (numbers: readonly number[], length: number) => [
  ...numbers,
  ...Array<number>(length - numbers.length).fill(FREE),
];

const numberBytes = (numbers: readonly number[]) => new Uint8Array(Uint32Array.from(numbers).buffer);

function entryBytes({ name, type, left, right, child, start, size }: Entry, classId?: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(ENTRY_SIZE);
  const view = new DataView(bytes.buffer);
  const units = Math.min(name.length, 31);
  for (let at = 0; at < units; at++) view.setUint16(2 * at, name.charCodeAt(at), true);
  view.setUint16(64, type ? 2 * units + 2 : 0, true);
  // A tree whose entries are all black needs no further order.
  bytes.set([type, 1], 66);
  for (const [rank, id] of [left, right, child].entries()) view.setUint32(68 + 4 * rank, id, true);
  if (classId) bytes.set(classId, 80);
  view.setUint32(116, start, true);
  view.setUint32(120, size, true);
  return bytes;
}
