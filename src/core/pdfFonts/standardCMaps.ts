import { emptyCMap, type ParsedCMap } from './cmap';
import { unpackCMap } from './unpackCMap';

/** Gives the packed CMap of that file name at once, since text is read without waiting; null when there is none. */
export type CMapSource = (fileName: string) => Uint8Array | null;

/** Where the build puts the rendering engine's CMaps, among the files of the pages. */
export const CMAPS_FOLDER = 'pdfjs/cmaps';

/** The name comes from a document and becomes a file's: no folder, and none of the words that are devices on Windows. */
const CMAP_NAME = /^(?:[A-Za-z\d]{1,20}(?:-[A-Za-z\d]{1,20}){1,4}|H|V|Hankaku|Hiragana|Katakana|Roman)$/;

let source: CMapSource | null = null;
const unpacked = new Map<string, ParsedCMap>();

/** Each process and worker plugs its own. Without one, fonts that name a CMap other than Identity are unreadable. */
export function setCMapSource(next: CMapSource | null) {
  source = next;
  unpacked.clear();
}

/** One of the CMaps that documents may name without holding them (ISO 32000-1, 9.7.5.2). Not to be changed. */
export function standardCMap(name: string): ParsedCMap | undefined {
  if (name === 'Identity-H' || name === 'Identity-V') return identityCMap(name === 'Identity-V');
  if (!unpacked.has(name) && CMAP_NAME.test(name)) {
    const packed = source?.(`${name}.bcmap`);
    if (packed) unpacked.set(name, unpackCMap(packed));
  }
  return unpacked.get(name);
}

export const identityCMap = (vertical: boolean): ParsedCMap => ({
  ...emptyCMap(),
  ranges: [{ bytes: 2, lo: 0, hi: 0xffff }],
  cidRanges: [{ lo: 0, hi: 0xffff, cid: 0 }],
  vertical,
});
