import { emptyCMap, type ParsedCMap } from './cmap';
import { type CMapSource, cmapSource } from './cmapSource';
import { unpackCMap } from './unpackCMap';

/** The name comes from a document and becomes a file's: no folder, and none of the words that are devices on Windows. */
const CMAP_NAME = /^(?:[A-Za-z\d]{1,20}(?:-[A-Za-z\d]{1,20}){1,4}|H|V|Hankaku|Hiragana|Katakana|Roman)$/;

/** By their source. */
const unpacked = new WeakMap<CMapSource, Map<string, ParsedCMap>>();

/** One of the CMaps that documents may name without holding them (ISO 32000-1, 9.7.5.2). Not to be changed. */
export function standardCMap(name: string): ParsedCMap | undefined {
  if (name === 'Identity-H' || name === 'Identity-V') return identityCMap(name === 'Identity-V');
  const source = cmapSource();
  if (!source) return undefined;
  const known = unpacked.get(source) ?? new Map<string, ParsedCMap>();
  unpacked.set(source, known);
  if (!known.has(name) && CMAP_NAME.test(name)) {
    const packed = source(`${name}.bcmap`);
    if (packed) known.set(name, unpackCMap(packed));
  }
  return known.get(name);
}

export const identityCMap = (vertical: boolean): ParsedCMap => ({
  ...emptyCMap(),
  ranges: [{ bytes: 2, lo: 0, hi: 0xffff }],
  cidRanges: [{ lo: 0, hi: 0xffff, cid: 0 }],
  vertical,
});
