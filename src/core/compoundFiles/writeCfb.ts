import { burn, type Entry } from '@kenjiuno/msgreader/lib/Burner';

const FOLDER = 1;
const STREAM = 2;
const ROOT = 5;

/** A compound file of streams by their paths, as `readCfb` gives them. */
export function writeCfb(streams: ReadonlyMap<string, Uint8Array>): Uint8Array {
  const root = { name: 'Root Entry', type: ROOT, length: 0, children: [] as number[] };
  const entries: Entry[] = [root];
  const folders = new Map([['', root]]);
  const add = (entry: Entry, folder: string) => folderAt(folder).children.push(entries.push(entry) - 1);

  function folderAt(path: string): typeof root {
    const known = folders.get(path);
    if (known) return known;
    const folder = { name: path.slice(path.lastIndexOf('/') + 1), type: FOLDER, length: 0, children: [] };
    folders.set(path, folder);
    add(folder, path.slice(0, Math.max(0, path.lastIndexOf('/'))));
    return folder;
  }
  for (const [path, bytes] of streams) {
    const at = path.lastIndexOf('/');
    const stream = { name: path.slice(at + 1), type: STREAM, length: bytes.length, binaryProvider: () => bytes };
    add(stream, path.slice(0, Math.max(0, at)));
  }
  return burn(entries);
}
