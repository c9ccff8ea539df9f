import { compact } from '../../../shared/compact';
import { groupBy } from '../../../shared/groupBy';
import type { Pages } from '../../document/pageList';
import type { PageRef } from '../../document/pageRef';
import type { Rect } from '../../geometry/geometry';
import type { Annotation } from '../annotation';
import { bringOntoPage } from '../copyComment';
import { annotationBounds } from '../shape/bounds';
import { areSimultaneous, statesOf, withNotes } from '../thread';
import type { ImportedComments } from './importedComments';

export interface Addition {
  pages: Pages;
  added: number;
  /** Comments of the document that have got answers, a state, or what their author has made of them since. */
  completed: number;
  /** Comments that are in the document already, with all that was said of them. */
  known: number;
}

/**
 * Puts imported comments on their pages, but none twice: of one that is there already, only what others have said of it
 * since is taken. One from a larger page that would lie beside what `viewOf` says is seen of a page comes onto it.
 */
export function addImported(
  pages: Pages,
  { byPage }: ImportedComments,
  viewOf: (page: PageRef) => Rect | undefined = ({ size }) => size?.view,
  /** Those that have to lie elsewhere than in their file, by their ids. */
  moved?: ReadonlyMap<string, Annotation>,
): Addition {
  const counts = { added: 0, completed: 0, known: 0 };
  const changed = pages.map((page, index) => {
    const found = byPage.get(index);
    if (!found) return page;
    const added: Annotation[] = [];
    const completed = new Map<Annotation, Annotation>();
    const twinOf = twinsAmong(page.annotations);
    const formerOf = formerAmong(page.annotations, found);
    const view = viewOf(page);
    for (const brought of found) {
      const there = moved?.get(brought.id) ?? brought;
      const placed = view ? bringOntoPage(there, view) : there;
      const same = twinOf(brought) ?? twinOf(placed);
      const twin = same ?? formerOf(brought);
      const present = twin && (completed.get(twin) ?? twin);
      const discussed = present && withDiscussion(present, brought);
      const whole = discussed && !same ? rewritten(discussed, placed) : discussed;
      if (!twin || !whole) added.push(placed);
      else if (whole === present) counts.known++;
      else completed.set(twin, whole);
    }
    counts.added += added.length;
    counts.completed += completed.size;
    if (added.length + completed.size === 0) return page;
    return { ...page, annotations: [...page.annotations.map(comment => completed.get(comment) ?? comment), ...added] };
  });
  return { ...counts, pages: counts.added + counts.completed ? changed : pages };
}

/** Files leave out some characters, and end their lines in their own ways. */
const plain = (text: string) => text.replace(/[\s\p{Cc}]+/gu, ' ').trim();

const GRIDS = [0, 1, 2, 3, 4];

/**
 * Under the same names go comments of the same words in the same place. Numbers are rounded on their way, and an edge
 * between two rounded ones may lie anywhere: of five grids, each side of a frame can fall apart in one only.
 */
const namesOf = (comment: Annotation) => {
  const words = [comment.kind, plain(comment.author), plain(comment.contents)];
  const frame = annotationBounds(comment);
  return GRIDS.map(grid =>
    JSON.stringify([...words, grid, ...frame.map(side => Math.floor(side + grid / GRIDS.length))]),
  );
};

/**
 * Finds the same comment under another id: many programs give theirs none. One made in the same second comes first, then
 * any other: comments without dates get the time at which their file is opened.
 */
export function twinsAmong(comments: readonly Annotation[], { simultaneous = false } = {}) {
  if (!comments.length) return () => undefined;
  // A PDF has no fractions of a second.
  const secondOf = ({ created }: Annotation) => Math.floor(Date.parse(created) / 1000);
  const byName = new Map<string, Annotation>();
  for (const comment of comments) {
    for (const name of namesOf(comment)) byName.set(`${secondOf(comment)} ${name}`, comment).set(name, comment);
  }
  return (comment: Annotation) => {
    const names = namesOf(comment);
    const find = (start: string) => names.map(name => byName.get(start + name)).find(Boolean);
    return find(`${secondOf(comment)} `) ?? (simultaneous ? undefined : find(''));
  };
}

const madeOf = ({ kind, author, created }: Annotation) =>
  JSON.stringify([kind, plain(author), Math.floor(Date.parse(created) / 1000)]);

/**
 * Finds what a comment was before its author changed it. Where he has made several in the same second, none can be told
 * from the others. One that has never been changed was nothing else, such as one without dates.
 */
function formerAmong(comments: readonly Annotation[], brought: readonly Annotation[]) {
  const [here, coming] = [groupBy(comments, madeOf), groupBy(brought, madeOf)];
  return (comment: Annotation) => {
    if (comment.modified === comment.created) return undefined;
    const made = madeOf(comment);
    const [former, ...others] = here.get(made) ?? [];
    const isSure = former && !others.length && coming.get(made)?.length === 1;
    return isSure && Date.parse(comment.modified) > Date.parse(former.modified) ? former : undefined;
  };
}

/** As its author has it now, with all that was said of it here. */
const rewritten = ({ id, origin, marked, replies, review, history }: Annotation, now: Annotation): Annotation =>
  compact({ ...now, id, origin, marked, replies, review, history });

/** The comment itself when there is nothing new. */
function withDiscussion(comment: Annotation, other: Annotation): Annotation {
  const { replies = [] } = comment;
  const states = statesOf(comment);
  const newReplies = (other.replies ?? []).filter(
    ({ author, contents, created }) =>
      !replies.some(
        known =>
          plain(known.author) === plain(author) &&
          plain(known.contents) === plain(contents) &&
          areSimultaneous(known.created, created),
      ),
  );
  const newStates = statesOf(other).filter(
    ({ state, author, date }) =>
      !states.some(
        known => known.state === state && plain(known.author) === plain(author) && areSimultaneous(known.date, date),
      ),
  );
  return newReplies.length || newStates.length
    ? withNotes(comment, { replies: [...replies, ...newReplies], states: [...states, ...newStates] })
    : comment;
}
