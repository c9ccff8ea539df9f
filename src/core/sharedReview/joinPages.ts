import { compact } from '../../shared/compact';
import { isRecord } from '../../shared/json';
import type { PageRef } from '../document/pageRef';

/** What belongs to this window, or to the file that the page comes from. */
const LOCAL = new Set(
  'id sourceId pageIndex replaces reviewName reviewStamp annotations takenComments takenLayer'.split(' '),
);
/** What is the same whichever file the page comes from. */
const ANYWHERE = new Set(['objects', 'fields', 'newLinks']);

type Item = { id: string };
const isItems = (value: unknown): value is readonly Item[] =>
  Array.isArray(value) && value.every(item => isRecord(item) && typeof item.id === 'string');

const isSame = (a: unknown, b: unknown) => a === b || JSON.stringify(a) === JSON.stringify(b);

/**
 * Two participants have worked on a page at once: what both have done since `base` is kept. Where that is the same thing,
 * it is as in `mine`, which is the later change.
 */
export function joinPages(base: PageRef, mine: PageRef, theirs: PageRef): PageRef {
  const keys = new Set([...Object.keys(base), ...Object.keys(mine)].filter(key => !LOCAL.has(key)));
  const changed = [...keys].filter(key => !isSame(Reflect.get(mine, key), Reflect.get(base, key)));
  const isSameFile = theirs.sourceId === mine.sourceId && theirs.pageIndex === mine.pageIndex;
  // Copies of a document print the same texts, as long as no change of the review was saved into one of them.
  const isAnywhere = (key: string) => ANYWHERE.has(key) || (key === 'textEdits' && !base.reviewStamp);
  if (!isSameFile && !changed.every(isAnywhere)) return mine;

  const read = new Set<Item>(mine.takenLayer?.objects);
  const joined = changed.map(key => {
    const [before = [], now, other = []] = [base, mine, theirs].map(page => Reflect.get(page, key) as unknown);
    const canJoin = isItems(before) && isItems(now) && isItems(other);
    return [key, canJoin ? joinItems(before, now, other, read) : now];
  });
  return compact({ ...theirs, ...Object.fromEntries(joined) }) as PageRef;
}

function joinItems(
  before: readonly Item[],
  now: readonly Item[],
  other: readonly Item[],
  read: ReadonlySet<Item>,
): readonly Item[] {
  const known = new Map(before.map(item => [item.id, item]));
  const left = new Set(now.map(({ id }) => id));
  const changed = new Map(
    now.filter(item => !read.has(item) && !isSame(item, known.get(item.id))).map(item => [item.id, item]),
  );
  const present = new Set(other.map(({ id }) => id));
  return [
    ...other.filter(({ id }) => left.has(id) || !known.has(id)).map(item => changed.get(item.id) ?? item),
    ...[...changed.values()].filter(({ id }) => !present.has(id)),
  ];
}
