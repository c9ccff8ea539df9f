import { safeFileName, uniqueNames } from './fileNames';
import type { BookmarkEntry, SplitPart } from './splitPart';

const LONGEST_FOLDER = 60;

/** In points. Above a bookmark that aims higher stands at most the page's header. */
const HEADER = 72;

const beginsItsPage = ({ depth = 0 }: BookmarkEntry) => depth <= HEADER;

const levelOf = ({ level = 1 }: BookmarkEntry) => level;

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
  const wanted = filter.trim().toLowerCase();
  const nameOf = uniqueNames();
  return bounds.flatMap((entry, index) => {
    const { page: from, title, parents = [] } = entry;
    if (levelOf(entry) !== level || !title.toLowerCase().includes(wanted)) return [];
    const folder = inFolders ? parents.map(parent => safeFileName(parent, LONGEST_FOLDER)).join('/') : '';
    return [
      { from, to: lastPage(bounds, index) ?? pageCount, name: nameOf(safeFileName(title), folder), title, folder },
    ];
  });
}

/** That on which the next section begins belongs to both, unless it begins right at the top. */
function lastPage(bounds: readonly BookmarkEntry[], index: number): number | undefined {
  const entry = bounds[index];
  const next = bounds.slice(index + 1).find(other => other.page !== entry?.page || isBelow(other, entry));
  return next && next.page !== entry?.page && beginsItsPage(next) ? next.page - 1 : next?.page;
}

const isBelow = ({ depth }: BookmarkEntry, other: BookmarkEntry) =>
  depth !== undefined && other.depth !== undefined && depth > other.depth;
