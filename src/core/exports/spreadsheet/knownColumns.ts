import { isName } from '../structure/sentences';
import { type PageBlock, tableOf } from './pageBlocks';

/**
 * The pages of a document whose tables have the columns of the longest one with the same names at the same places: where only a
 * total goes over to a page, its amounts don't tell how many there are.
 */
export function withKnownColumns(pages: readonly (readonly PageBlock[])[]): (readonly PageBlock[])[] {
  const longest = new Map<string, PageBlock>();
  for (const block of pages.flat()) {
    const names = namesOf(block);
    if (names && block.lines.length > (longest.get(names)?.lines.length ?? 0)) longest.set(names, block);
  }
  return pages.map(blocks =>
    blocks.map(block => {
      const { bands } = longest.get(namesOf(block)) ?? block;
      if (!bands || bands.length === block.bands?.length) return block;
      const known = tableOf(block.lines, bands);
      return countShared(known) <= countShared(block) ? known : block;
    }),
  );
}

/** Nothing where none stand above the first figures. */
function namesOf({ bands, lines }: PageBlock): string {
  const end = bands ? lines.findIndex(({ segments }) => !segments.every(isName)) : 0;
  const names = lines.slice(0, Math.max(0, end)).flatMap(({ segments }) => segments);
  return names.map(({ text, x }) => `${text} ${Math.round(x)}`).join('\n');
}

/** In how many lines two texts share a column. */
const countShared = ({ places }: PageBlock) => places.filter(line => new Set(line).size < line.length).length;
