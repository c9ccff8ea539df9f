import type { PageTextItem } from './prepare';

/** The text of a page in a twentieth of the memory: all pages of a long document are kept like this. */
export interface PackedItems {
  /** In UTF-8: a line for each item, in its composed form (NFC). */
  text: Uint8Array<ArrayBuffer>;
  /** For each where it begins and its width. */
  places: Float32Array<ArrayBuffer>;
  /** The index of an item, how its letters lie and its height: for all up to the next one that differs. */
  shapes: readonly number[];
}

const [PLACE_NUMBERS, SHAPE_NUMBERS] = [3, 6];
const encoder = new TextEncoder();
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

export function packItems(items: readonly PageTextItem[]): PackedItems {
  const shapes: number[] = [];
  for (const [index, { transform, height }] of items.entries()) {
    const shape = [...transform.slice(0, 4), height];
    const last = shapes.length - shape.length;
    if (last < 0 || shape.some((number, at) => number !== shapes[last + at])) shapes.push(index, ...shape);
  }
  return {
    text: encoder.encode(items.map(({ str }) => str.normalize('NFC').replaceAll('\n', ' ')).join('\n')),
    places: Float32Array.from(items.flatMap(({ transform, width }) => [...transform.slice(4), width])),
    shapes,
  };
}

/** A line for each item. */
export const packedLines = ({ text }: PackedItems): string => decoder.decode(text);

export const unpackItems = (packed: PackedItems) =>
  packed.places.length ? unpackLines(packed, packedLines(packed).split('\n'), 0) : [];

/** A copy by itself: a part of a text keeps all of the text in memory. */
const alone = (part: string) => ` ${part}`.slice(1);

/** Some of its lines, the first of which is the one at `start`. */
export function unpackLines({ places, shapes }: PackedItems, lines: readonly string[], start: number): PageTextItem[] {
  let shape = 0;
  return lines.map((str, line) => {
    const index = start + line;
    while ((shapes[shape + SHAPE_NUMBERS] ?? Infinity) <= index) shape += SHAPE_NUMBERS;
    const shaped = (offset: number) => shapes[shape + offset] as number;
    const placed = (offset: number) => places[index * PLACE_NUMBERS + offset] as number;
    const transform = [shaped(1), shaped(2), shaped(3), shaped(4), placed(0), placed(1)];
    return { str: alone(str), transform, width: placed(2), height: shaped(5) };
  });
}
