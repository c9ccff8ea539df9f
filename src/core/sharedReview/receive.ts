import { compact } from '../../shared/compact';
import { groupBy } from '../../shared/groupBy';
import type { Annotation, AnnotationReply } from '../comments/annotation';
import { twinsAmong } from '../comments/exchange/addImported';
import { areSimultaneous, type SetState, statesOf, withNotes } from '../comments/thread';
import type { Pages } from '../document/pageList';
import type { PageRef } from '../document/pageRef';
import { contentDate, differ } from './contentOf';
import {
  dateIn,
  isBy,
  joinFiles,
  participantsBehind,
  type ReviewPublication,
  type SaidUnder,
  stateKey,
} from './publication';
import { isGone, NO_WORDS, type OwnWords } from './publish';

type Dated = Pick<Annotation, 'id' | 'modified'>;

/**
 * What has been said by all, for the pages of one participant: a function that completes any state of his document in the
 * same way. What he has done in this window himself is left as it is. Among the publications may be his own, which other
 * windows of his have written too, and copies that a cloud client has made of one.
 */
export function receive(
  present: Pages,
  files: readonly ReviewPublication[],
  participant: string,
  own: OwnWords = NO_WORDS,
): (pages: Pages) => Pages {
  const written = own.written;
  const publications = [...groupBy(files, ({ author }) => author).values()].flatMap(files => joinFiles(files) ?? []);
  const byAuthor = new Map(publications.map(publication => [publication.author, publication]));
  const publishedBy = (author: string) => participantsBehind(author).flatMap(name => byAuthor.get(name) ?? []);
  const covered = new Set([...own.underZones, ...publications.flatMap(publication => publication.covered)]);
  const pageOf = new Map(
    present.flatMap(({ id, annotations }) => annotations.map(comment => [comment.id, id] as const)),
  );

  /** Whoever has said it has taken it back: so it never comes from an older file. */
  const isTakenBack = (author: string, key: string, changed?: string) =>
    publishedBy(author).some(publication => isGone(publication, key, changed));
  /** Whether a page leaves the document: not if the user has just brought back what he had removed here. */
  const isLeaving = (author: string, key: string, changed?: string) =>
    publishedBy(author).some(
      publication =>
        isGone(publication, key, changed) &&
        !(written && isBy(author, participant) && dateIn(written.gone, key) === dateIn(publication.gone, key)),
    );
  /** The user's own words are in his document, unless he has taken them back. */
  const isOwn = (author: string, key: string) => isBy(author, participant) && own.ever.has(key);

  const comments = new Map<string, ReviewPublication['comments'][number]>();
  const ownDates = new Map(
    (written?.comments ?? [])
      .flatMap(({ annotation }): Dated[] => [annotation, ...(annotation.replies ?? [])])
      .concat((written?.said ?? []).flatMap(({ replies }) => replies))
      .map(({ id, modified }) => [id, modified]),
  );
  /** What this window has published already, and its user may have undone since. */
  const isFromHere = (author: string, { id, modified }: Dated) =>
    isOwn(author, id) && modified <= (ownDates.get(id) ?? '');
  for (const { author, comments: published } of publications) {
    for (const entry of published) {
      const { id, modified, author: by } = entry.annotation;
      const isLater = modified > (comments.get(id)?.annotation.modified ?? '');
      if (by === author && (isLater || !comments.has(id))) comments.set(id, entry);
    }
  }
  const threads = groupBy<Annotation | SaidUnder, string>(
    publications.flatMap(({ comments, said }) => [...comments.map(({ annotation }) => annotation), ...said]),
    ({ id }) => id,
  );

  /** `id` is the one that others know it by. */
  function complete(comment: Annotation, id: string): Annotation {
    const coming = comments.get(id)?.annotation;
    const isNewer =
      coming &&
      coming.modified > contentDate(comment) &&
      !isFromHere(comment.author, { id, modified: coming.modified }) &&
      differ(coming, comment);
    const whole = isNewer ? withContent(comment, coming) : comment;

    const said = threads.get(id) ?? [];
    const thread = {
      replies: joinReplies(
        comment.replies ?? [],
        said.flatMap(({ replies = [] }) => replies),
      ),
      states: joinStates(
        id,
        statesOf(comment),
        said.flatMap(of => ('states' in of ? of.states : statesOf(of))),
      ),
    };
    const isSame = thread.replies === comment.replies || (!comment.replies && !thread.replies.length);
    return isSame && !thread.states.isChanged ? whole : withNotes(whole, { ...thread, states: thread.states.all });
  }

  function joinReplies(known: readonly AnnotationReply[], coming: readonly AnnotationReply[]) {
    let isChanged = false;
    const joined = known.filter(({ author, id, modified }) => !isLeaving(author, id, modified));
    isChanged = joined.length < known.length;
    for (const reply of coming) {
      const at = joined.findIndex(other => isSameReply(other, reply));
      const before = joined[at];
      if (isTakenBack(reply.author, reply.id, reply.modified)) continue;
      if (before ? isFromHere(reply.author, reply) : isOwn(reply.author, reply.id)) continue;
      if (!before) joined.push(reply);
      else if (before.contents !== reply.contents && reply.modified > before.modified)
        joined[at] = compact({ ...reply, id: before.id, origin: before.origin });
      else continue;
      isChanged = true;
    }
    return isChanged ? joined : (known as AnnotationReply[]);
  }

  function joinStates(id: string, known: readonly SetState[], coming: readonly SetState[]) {
    const all = known.filter(state => !isLeaving(state.author, stateKey(id, state)));
    for (const state of coming.filter(state => !isTakenBack(state.author, stateKey(id, state)))) {
      const isKnown = all.some(
        other =>
          other.author === state.author && other.state === state.state && areSimultaneous(other.date, state.date),
      );
      if (!isKnown && !isOwn(state.author, stateKey(id, state))) all.push(state);
    }
    return { all, isChanged: all.length !== known.length || all.some((state, at) => state !== known[at]) };
  }

  /** Most comments are the same in all states of the document. */
  const whole = new Map<Annotation, Annotation>();
  function completeOnce(comment: Annotation) {
    const known = whole.get(comment) ?? complete(comment, comment.id);
    whole.set(comment, known);
    return known;
  }

  const byPage = groupBy([...comments.values()], ({ page, name }) => (name ? name : (present[page]?.reviewName ?? '')));

  function completePage(page: PageRef): PageRef {
    const coming = byPage.get(page.reviewName ?? '') ?? [];
    const ids = new Set(page.annotations.map(({ id }) => id));
    const unknown = coming.filter(({ annotation: { id, author, modified } }) => {
      const isElsewhere = (pageOf.get(id) ?? page.id) !== page.id;
      return !ids.has(id) && !isElsewhere && !isTakenBack(author, id, modified);
    });
    const twins = new Map<Annotation, string>();
    const added: Annotation[] = [];
    const twinOf = unknown.length
      ? twinsAmong(
          page.annotations.filter(({ id }) => !comments.has(id)),
          { simultaneous: true },
        )
      : () => undefined;
    for (const { annotation, isShownByFile } of unknown) {
      const twin = twinOf(annotation);
      if (twin) twins.set(twin, annotation.id);
      else if (!isShownByFile && !covered.has(annotation.id) && !isOwn(annotation.author, annotation.id))
        added.push(complete(annotation, annotation.id));
    }
    const left = page.annotations.filter(comment => !isLeaving(comment.author, comment.id, contentDate(comment)));
    const completed = left.map(comment => {
      const twin = twins.get(comment);
      return twin ? complete(comment, twin) : completeOnce(comment);
    });
    const annotations = [...completed, ...added];
    const isSame =
      annotations.length === page.annotations.length &&
      annotations.every((comment, index) => comment === page.annotations[index]);
    return isSame ? page : { ...page, annotations };
  }

  const done = new Map<PageRef, PageRef>();
  return pages => {
    const completed = pages.map(page => {
      const whole = done.get(page) ?? completePage(page);
      done.set(page, whole);
      return whole;
    });
    return completed.some((page, index) => page !== pages[index]) ? completed : pages;
  };
}

const isSameReply = (a: AnnotationReply, b: AnnotationReply) =>
  a.id === b.id || (a.author === b.author && a.contents === b.contents && areSimultaneous(a.created, b.created));

/** The comment as somebody has changed it, with what belongs to this document. */
function withContent(comment: Annotation, { id: _, ...coming }: Annotation): Annotation {
  const { id, origin, marked, replies, review, history = [] } = comment;
  const isKnown = (entry: (typeof history)[number]) =>
    history.some(
      ({ date, author, action }) => date === entry.date && author === entry.author && action === entry.action,
    );
  const changes = [...history, ...(coming.history ?? []).filter(entry => entry.action !== 'state' && !isKnown(entry))];
  return compact({
    ...coming,
    id,
    origin,
    marked,
    replies,
    review,
    history: changes.length ? changes.sort((a, b) => (a.date < b.date ? -1 : 1)) : undefined,
  }) as Annotation;
}

/** How many comments are there, gone or different. */
export function countChanges(before: Pages, after: Pages) {
  const commentsBeside = (pages: Pages, others: Pages) => {
    const same = new Set(others);
    return pages.flatMap(page => (same.has(page) ? [] : page.annotations));
  };
  const known = new Map(commentsBeside(before, after).map(comment => [comment.id, comment]));
  const now = commentsBeside(after, before);
  const ids = new Set(now.map(({ id }) => id));
  return (
    now.filter(comment => known.get(comment.id) !== comment).length +
    [...known.keys()].filter(id => !ids.has(id)).length
  );
}
