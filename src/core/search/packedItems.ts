import type { PageTextItem } from './prepare';

/** The text of a page in a tenth of the memory: all pages of a long document are kept like this. */
export interface PackedItems {
  /** A line for each item. */
  text: string;
  /** For each its transform, width and height. */
  places: Float32Array;
}

const NUMBERS = 8;

export function packItems(items: readonly PageTextItem[]): PackedItems {
  return {
    text: items.map(({ str }) => str.replaceAll('\n', ' ')).join('\n'),
    places: Float32Array.from(items.flatMap(({ transform, width, height }) => [...transform, width, height])),
  };
}

export function unpackItems({ text, places }: PackedItems): PageTextItem[] {
  if (!places.length) return [];
  return text.split('\n').map((str, index) => {
    const [a, b, c, d, x, y, width, height] = places.subarray(index * NUMBERS, (index + 1) * NUMBERS) as unknown as [
      ...[number, number, number, number, number, number],
      ...[number, number],
    ];
    return { str, transform: [a, b, c, d, x, y], width, height };
  });
}
