import { safeFileName, uniqueNames } from './fileNames';
import { type BookmarkEntry, isWanted, levelOf, type SplitPart } from './splitPart';

const LONGEST_FOLDER = 60;

// In points below the upper edge of a page.
const USUAL_TOP = 80;
const LOWEST_TOP = 130;
/** Less than a line of text with the space before a heading. */
const LINE = 24;

/** How low a section may begin with nothing but the page's header above it: where the highest of the document begin. */
function lowestTop(entries: readonly BookmarkEntry[]) {
  const depths = entries.flatMap(({ depth }) => depth ?? []).sort((a, b) => a - b);
  const highest = depths.find((depth, index) => (depths[index + 2] ?? Infinity) - depth < LINE);
  return highest !== undefined && highest < LOWEST_TOP ? Math.max(USUAL_TOP, highest + LINE) : USUAL_TOP;
}

/** A file for each bookmark of a level whose title contains `filter`, from its page to where the next section begins. */
export function bookmarkExtracts(
  pageCount: number,
  entries: readonly BookmarkEntry[],
  level: number,
  filter: string,
  inFolders: boolean,
): SplitPart[] {
  const bounds = entries
    .filter(entry => entry.page >= 1 && entry.page <= pageCount && levelOf(entry) <= level)
    .sort((a, b) => a.page - b.page);
  const top = lowestTop(entries);
  const nameOf = uniqueNames();
  return bounds.flatMap((entry, index) => {
    const { page: from, title, parents = [] } = entry;
    if (!isWanted(entry, level, filter)) return [];
    const folder = inFolders ? parents.map(parent => safeFileName(parent, LONGEST_FOLDER)).join('/') : '';
    return [
      { from, to: lastPage(bounds, index, top) ?? pageCount, name: nameOf(safeFileName(title), folder), title, folder },
    ];
  });
}

/** The page on which the next section begins belongs to both, unless that begins right at the top. */
function lastPage(bounds: readonly BookmarkEntry[], index: number, top: number): number | undefined {
  const entry = bounds[index];
  const next = bounds.slice(index + 1).find(other => other.page !== entry?.page || isBelow(other, entry));
  const { page, depth = 0 } = next ?? {};
  return page && page !== entry?.page && depth <= top ? page - 1 : page;
}

const isBelow = ({ depth }: BookmarkEntry, other: BookmarkEntry) =>
  depth !== undefined && other.depth !== undefined && depth > other.depth;
