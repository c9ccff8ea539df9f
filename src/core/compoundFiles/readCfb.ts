// Outlook messages and Office documents of before 2007: folders and streams in one file.
import { joinBytes } from '../../shared/joinBytes';
import { t } from '../i18n';

export const SIGNATURE = [0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1];
const HEADER_SIZE = 512;
const ENTRY_SIZE = 128;
const STORAGE = 1;
const STREAM = 2;
const ROOT = 5;
/** Of folders in folders. Each level makes all paths below it longer. */
const MAX_DEPTH = 40;

export const isCfb = (bytes: Uint8Array) =>
  bytes.length >= HEADER_SIZE && SIGNATURE.every((byte, at) => bytes[at] === byte);

/** The format tells no capitals from small letters, and some programs write all names in capitals. */
class Streams extends Map<string, Uint8Array<ArrayBuffer>> {
  readonly #written = new Map<string, string>();
  override set(path: string, bytes: Uint8Array<ArrayBuffer>) {
    this.#written.set(path.toLowerCase(), path);
    return super.set(path, bytes);
  }
  override get(path: string) {
    return super.get(this.#written.get(path.toLowerCase()) ?? path);
  }
  override has(path: string) {
    return this.#written.has(path.toLowerCase());
  }
}

/**
 * The streams by their paths, such as "folder/stream". What a damaged file leads to outside itself is missing, and all
 * streams together are never longer than the file.
 */
export function readCfb(file: Uint8Array): ReadonlyMap<string, Uint8Array<ArrayBuffer>> {
  if (!isCfb(file)) throw new Error(t('Ce fichier n’est pas un fichier Outlook (.msg) lisible.'));
  const header = new DataView(file.buffer, file.byteOffset, HEADER_SIZE);
  const sectorSize = 2 ** header.getUint16(30, true);
  const miniSize = 2 ** header.getUint16(32, true);
  if (sectorSize < ENTRY_SIZE || sectorSize > 65536 || miniSize < 16 || miniSize > sectorSize) throw damaged();

  const read = chainReader(file.subarray(sectorSize), sectorSize, allocationTable(file, header, sectorSize));
  const directory = read(header.getUint32(48, true));
  const entries = Array.from({ length: Math.floor(directory.length / ENTRY_SIZE) }, (_, id) =>
    readEntry(new DataView(directory.buffer, id * ENTRY_SIZE, ENTRY_SIZE)),
  );
  const root = entries[0];
  if (root?.type !== ROOT) throw damaged();
  const miniTable = numbers(read(header.getUint32(60, true)));
  const readMini = chainReader(read(root.start), miniSize, miniTable);
  const miniBelow = header.getUint32(56, true);

  const streams = new Streams();
  const waiting = [{ id: root.child, folder: '', depth: 1 }];
  const seen = new Set<number>();
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { id, folder, depth } = next;
    const entry = entries[id];
    if (!entry || seen.has(id)) continue;
    seen.add(id);
    waiting.push({ ...next, id: entry.right }, { ...next, id: entry.left });
    const path = folder + entry.name;
    if (entry.type === STREAM) streams.set(path, (entry.size < miniBelow ? readMini : read)(entry.start, entry.size));
    if (entry.type === STORAGE && depth < MAX_DEPTH)
      waiting.push({ id: entry.child, folder: `${path}/`, depth: depth + 1 });
  }
  return streams;
}

/** What tells Windows of which program the file is. */
export function classIdOf(file: Uint8Array) {
  const header = new DataView(file.buffer, file.byteOffset, HEADER_SIZE);
  const root = (header.getUint32(48, true) + 1) * 2 ** header.getUint16(30, true);
  return file.slice(root + 80, root + 96);
}

const damaged = () => new Error(t('Fichier Outlook (.msg) endommagé : répertoire illisible.'));

const numbers = ({ buffer, length }: Uint8Array<ArrayBuffer>) => new Uint32Array(buffer, 0, Math.floor(length / 4));

function readEntry(entry: DataView<ArrayBuffer>) {
  // With the NUL that ends it.
  const nameSize = Math.min(entry.getUint16(64, true), 64);
  const units = Array.from({ length: Math.max(0, Math.floor(nameSize / 2) - 1) }, (_, at) =>
    entry.getUint16(2 * at, true),
  );
  return {
    name: String.fromCharCode(...units),
    type: entry.getUint8(66),
    left: entry.getUint32(68, true),
    right: entry.getUint32(72, true),
    child: entry.getUint32(76, true),
    start: entry.getUint32(116, true),
    size: entry.getUint32(120, true),
  };
}

/** For each sector the next one of its chain. The numbers that end a chain are larger than any file has sectors. */
function allocationTable(file: Uint8Array, header: DataView, sectorSize: number) {
  const sectorCount = Math.ceil(file.length / sectorSize) - 1;
  const wanted = Math.min(header.getUint32(44, true), Math.ceil((sectorCount * 4) / sectorSize));
  const parts: Uint8Array[] = [];
  const take = (listed: Iterable<number>) => {
    for (const sector of listed) {
      if (sector < sectorCount && parts.length < wanted) {
        const part = new Uint8Array(sectorSize);
        part.set(file.subarray((sector + 1) * sectorSize, (sector + 2) * sectorSize));
        parts.push(part);
      }
    }
  };
  take(Array.from({ length: 109 }, (_, at) => header.getUint32(76 + 4 * at, true)));
  let list = header.getUint32(68, true);
  for (let left = sectorCount; parts.length < wanted && list < sectorCount && left > 0; left--) {
    const listed = numbers(new Uint8Array(file.subarray((list + 1) * sectorSize, (list + 2) * sectorSize)));
    take(listed.subarray(0, sectorSize / 4 - 1));
    list = listed[sectorSize / 4 - 1] ?? sectorCount;
  }
  return numbers(joinBytes(parts));
}

/** Reads chains of sectors, each sector once: in a damaged file they run in circles, or into each other. */
function chainReader(sectors: Uint8Array, sectorSize: number, table: Uint32Array) {
  const count = Math.min(table.length, Math.ceil(sectors.length / sectorSize));
  const isRead = new Uint8Array(count);
  return (start: number, size = Number.POSITIVE_INFINITY) => {
    // Sectors that lie one behind the other are copied at once: a large file has a hundred thousand.
    const runs: { from: number; length: number }[] = [];
    let length = 0;
    for (let sector = start; sector < count && !isRead[sector] && length < size; sector = table[sector] as number) {
      isRead[sector] = 1;
      const from = sector * sectorSize;
      const last = runs.at(-1);
      if (last && last.from + last.length === from) last.length += sectorSize;
      else runs.push({ from, length: sectorSize });
      length += sectorSize;
    }
    const bytes = new Uint8Array(Math.min(size, length));
    let at = 0;
    for (const { from, length } of runs) {
      bytes.set(sectors.subarray(from, from + Math.min(length, bytes.length - at)), at);
      at += length;
    }
    return bytes;
  };
}
