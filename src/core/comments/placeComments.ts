import { copyComments } from '../document/copyPage';
import type { Pages } from '../document/pageList';
import { type PageRef, placeOf } from '../document/pageRef';
import type { Annotation } from './annotation';

/** The comments of a page as its file has them, and the marks and added objects that come with them. */
export type ReadComments = Required<Pick<PageRef, 'annotations' | 'takenComments'>> &
  Pick<PageRef, 'foreignRedactions' | 'takenLayer' | 'ownDecorations'>;

/**
 * Gives pages the comments that were read of their files, by `placeOf`, in front of those that the user has made since.
 * All states of a document go through one placer: a page has the same comments in each. `ids` are those of all that were
 * read before. Several pages may come from one file: where an id is taken, the page's comments get new ones.
 */
export function commentPlacer(read: ReadonlyMap<string, ReadComments | undefined>, ids: Set<string>) {
  const byPage = new Map<string, ReadComments>();
  const records = new Map<PageRef, PageRef>();
  const lists = new Map<Pages, Pages>();

  function commentsFor(page: PageRef) {
    const known = byPage.get(page.id);
    const found = known ?? read.get(placeOf(page));
    if (known || !found) return found;
    const own = new Set(found.annotations.map(({ id }) => id));
    const isTaken = own.size < found.annotations.length || found.annotations.some(({ id }) => ids.has(id));
    const comments: ReadComments = isTaken ? { ...found, ...copyComments(found) } : found;
    for (const { id } of comments.annotations) ids.add(id);
    byPage.set(page.id, comments);
    return comments;
  }

  function place(page: PageRef) {
    const comments = !page.takenComments && commentsFor(page);
    if (!comments) return page;
    const placed = records.get(page) ?? {
      ...page,
      ...comments,
      annotations: [...comments.annotations, ...page.annotations],
      objects: [...(comments.takenLayer?.objects ?? []), ...page.objects],
    };
    records.set(page, placed);
    return placed;
  }

  return (pages: Pages): Pages => {
    const placed = lists.get(pages) ?? pages.map(place);
    const result = placed.some((page, index) => page !== pages[index]) ? placed : pages;
    lists.set(pages, result);
    return result;
  };
}

/**
 * The comments of a page that was saved and read again, under the ids that they had before: what the user is writing
 * belongs to one of them.
 */
export function keepCommentIds(read: ReadComments, former: readonly Annotation[]): ReadComments {
  const isTwin = (a: Annotation, b: Annotation) => a.kind === b.kind && a.contents === b.contents;
  const own = new Set(read.annotations.map(({ id }) => id));
  const waiting = former.filter(({ id }) => !own.has(id));
  const renamed = new Map<Annotation, Annotation>();
  const ids = new Set(former.map(({ id }) => id));
  for (const comment of read.annotations) {
    const at = ids.has(comment.id) ? -1 : waiting.findIndex(before => isTwin(before, comment));
    const [twin] = at < 0 ? [] : waiting.splice(at, 1);
    if (twin) renamed.set(comment, { ...comment, id: twin.id });
  }
  const nowOf = (comment: Annotation) => renamed.get(comment) ?? comment;
  return {
    ...read,
    annotations: read.annotations.map(nowOf),
    takenComments: read.takenComments.map(taken => ({ ...taken, read: nowOf(taken.read) })),
  };
}

/** Whether the page's comments are still what its file holds. */
export function hasFileComments({ annotations, takenComments = [] }: PageRef) {
  const read = new Set(takenComments.map(taken => taken.read));
  return annotations.length === read.size && annotations.every(comment => read.has(comment));
}
