import type { ParagraphExtents } from './pushes';

/** A paragraph that may be one of several in the same line. */
export interface Piece extends ParagraphExtents {
  isLine: boolean;
}

/**
 * Formulas, and words of other sizes, make several paragraphs of one line, which move as one. Answers what stands for
 * them, and the key of that for each.
 */
export function joinPieces<Item extends Piece>(paragraphs: readonly Item[]) {
  const keys = new Map(paragraphs.map(({ key }) => [key, key]));
  const lines: Item[] = [];
  for (const piece of paragraphs.filter(({ isLine }) => isLine).sort((a, b) => a.along[0] - b.along[0])) {
    const at = lines.findIndex(line => goesOn(line, piece));
    const line = lines[at];
    if (line) lines[at] = joined(line, piece);
    else lines.push(piece);
    keys.set(piece.key, line?.key ?? piece.key);
  }
  return { joined: [...paragraphs.filter(({ isLine }) => !isLine), ...lines], keys };
}

function goesOn({ along, perp }: Piece, next: Piece) {
  const height = Math.min(perp[1] - perp[0], next.perp[1] - next.perp[0]);
  const shared = Math.min(perp[1], next.perp[1]) - Math.max(perp[0], next.perp[0]);
  return shared > height / 2 && next.along[0] - along[1] < height;
}

const joined = <Item extends Piece>(a: Item, b: Item): Item => ({
  ...a,
  along: [Math.min(a.along[0], b.along[0]), Math.max(a.along[1], b.along[1])],
  perp: [Math.min(a.perp[0], b.perp[0]), Math.max(a.perp[1], b.perp[1])],
  before: Math.max(a.before, b.before),
  after: Math.max(a.after, b.after),
  grown: Math.max(a.grown ?? 0, b.grown ?? 0),
});

/** Each one's push, by its key. */
export function pushedTogether<Item extends Piece>(
  paragraphs: readonly Item[],
  pushesOf: (joined: readonly Item[]) => ReadonlyMap<string, number>,
) {
  const { joined, keys } = joinPieces(paragraphs);
  const pushes = pushesOf(joined);
  return Array.from(keys, ([key, joined]) => [key, pushes.get(joined) ?? 0] as const);
}
