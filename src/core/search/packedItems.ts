import type { PageTextItem } from './prepare';

/** The text of a page in a tenth of the memory: all pages of a long document are kept like this. */
export interface PackedItems {
  /** A line for each item, in its composed form (NFC). */
  text: string;
  /** For each its transform, width and height. */
  places: Float32Array;
}

const NUMBERS = 8;

export function packItems(items: readonly PageTextItem[]): PackedItems {
  return {
    text: items.map(({ str }) => str.normalize('NFC').replaceAll('\n', ' ')).join('\n'),
    places: Float32Array.from(items.flatMap(({ transform, width, height }) => [...transform, width, height])),
  };
}

export const unpackItems = ({ text, places }: PackedItems) =>
  places.length ? unpackLines(places, text.split('\n'), 0) : [];

/** Some of its lines, the first of which is the one at `start`. */
export const unpackLines = (places: PackedItems['places'], lines: readonly string[], start: number): PageTextItem[] =>
  lines.map((str, index) => {
    const at = (offset: number) => places[(start + index) * NUMBERS + offset] as number;
    return { str, transform: [at(0), at(1), at(2), at(3), at(4), at(5)], width: at(6), height: at(7) };
  });
