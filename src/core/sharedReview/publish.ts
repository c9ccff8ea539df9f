import { compact } from '../../shared/compact';
import type { Annotation } from '../comments/annotation';
import { commentsLeft } from '../comments/commentsLeft';
import { withProposals } from '../comments/proposals';
import { isShownByFile } from '../comments/takenComment';
import { statesOf } from '../comments/thread';
import type { Pages } from '../document/pageList';
import { byCodeUnits } from '../pdf/strings';
import { contentDate, differ } from './contentOf';
import {
  dateIn,
  hasPartIn,
  isBy,
  joinFiles,
  parsePublication,
  type ReviewPublication,
  type SaidUnder,
  type SharedComment,
  wordsOn,
} from './publication';

/** What a window knows of its own part in a review. */
export interface OwnWords {
  /** The user's words at the last exchange: what each stands on. */
  present: ReadonlyMap<string, string>;
  /** All that he has said here since the document was opened: it is for him alone to take it back. */
  ever: ReadonlySet<string>;
  /** Comments under zones that are to be redacted. */
  underZones: ReadonlySet<string>;
  /** As this window has written it last. */
  written?: ReviewPublication;
  /** The greatest date of all that he has said, by whatever clock. */
  latest?: string;
}

export const NO_WORDS: OwnWords = { present: new Map(), ever: new Set(), underZones: new Set() };

export const presentWords = (pages: Pages, author: string) =>
  new Map(
    pages.flatMap(page => wordsOn(page.reviewName ?? '', page.annotations, author)).map(({ key, on }) => [key, on]),
  );

/**
 * Before the first exchange: what has gone since the document was opened was taken back, as was what `removed` tells of an
 * earlier time.
 */
export function wordsAtOpening(
  opened: Pages,
  author: string,
  removed: Iterable<readonly [key: string, on: string]> = [],
): OwnWords {
  const present = new Map([...removed, ...presentWords(opened, author)]);
  return { ...NO_WORDS, present, ever: new Set(present.keys()) };
}

export function isGone({ gone, back }: Pick<ReviewPublication, 'gone' | 'back'>, key: string, changed = '') {
  const date = dateIn(gone, key);
  return !!date && date >= dateIn(back, key) && date >= changed;
}

/**
 * All that the participant has said in the document, and what his files have besides: they are several where a cloud client
 * has made copies. A window may lack words of theirs because its copy is older, or lacks their page. Pictures and files must
 * be named by their digests. Unless `isNew`, those files say it all.
 */
export function publish(
  pages: Pages,
  author: string,
  files: readonly ReviewPublication[],
  known: OwnWords,
  clock = new Date().toISOString(),
): { publication: ReviewPublication; isNew: boolean; words: OwnWords } {
  const inFiles = joinFiles(files);
  // Another window of his may have written over what this one has said.
  const before = joinFiles([...(known.written ? [known.written] : []), ...files]);
  // Of thousands of comments, few are his.
  const his = pages.map(page => ({ ...page, annotations: withProposals(page).filter(of => hasPartIn(of, author)) }));
  const latest = latestOf(his, author, before, known);
  const now = clock > latest ? clock : justAfter(latest);
  const present = presentWords(his, author);
  const ids = new Set(pages.flatMap(({ annotations }) => annotations.map(({ id }) => id)));
  const names = new Set(pages.map(({ reviewName = '' }) => reviewName));

  const gone: Record<string, string> = { ...before?.gone };
  const back: Record<string, string> = { ...before?.back };
  // With a page that was deleted go its comments here, but nobody has taken them back.
  const dead = { gone, back };
  for (const [key, on] of known.present)
    if (!present.has(key) && (ids.has(on) || names.has(on)) && !isGone(dead, key)) gone[key] = now;
  for (const key of present.keys()) if (isGone(dead, key)) back[key] = now;

  const written = new Map(before?.comments.map(entry => [entry.annotation.id, entry.annotation]));
  const own = his.flatMap((page, index) =>
    page.annotations
      .filter(comment => isBy(comment.author, author))
      .map(
        (comment): SharedComment => ({
          page: index,
          name: page.reviewName,
          isShownByFile: isShownByFile(comment, page) || undefined,
          annotation: dated(comment, written.get(comment.id), now),
        }),
      ),
  );
  const elsewhere = (before?.comments ?? []).filter(
    ({ annotation: { id, modified } }) => !ids.has(id) && !isGone(dead, id, modified),
  );
  const said = his.flatMap(page =>
    page.annotations.flatMap(comment => (isBy(comment.author, author) ? [] : (saidUnder(comment, author) ?? []))),
  );
  const saidElsewhere = (before?.said ?? []).filter(({ id }) => !ids.has(id));

  const lost = [...known.underZones].filter(id => !ids.has(id));
  const underZones = pages.flatMap(page => {
    const left = new Set(page.redactions.length ? commentsLeft(page) : page.annotations);
    return page.annotations.filter(comment => !left.has(comment)).map(({ id }) => id);
  });
  const publication: ReviewPublication = {
    author,
    updated: now,
    comments: [...own, ...elsewhere],
    said: [...said, ...saidElsewhere],
    gone,
    back,
    covered: [...new Set([...(before?.covered ?? []), ...lost])],
  };
  const isNew = !inFiles || contentOf(publication) !== contentOf(inFiles);
  return {
    publication,
    isNew,
    words: {
      present,
      ever: new Set([...known.ever, ...present.keys()]),
      underZones: new Set(underZones),
      written: publication,
      latest,
    },
  };
}

/**
 * His workstations may have clocks that differ: what he does now comes after all that he has done, or the others would take
 * it for something old.
 */
function latestOf(pages: Pages, author: string, before: ReviewPublication | undefined, { latest = '' }: OwnWords) {
  const said = [
    ...pages.flatMap(({ annotations }) => annotations),
    ...(before?.comments ?? []).map(of => of.annotation),
  ];
  const dates = said.flatMap(({ author: by, modified, replies = [] }) => [
    ...(isBy(by, author) ? [modified] : []),
    ...replies.filter(reply => isBy(reply.author, author)).map(reply => reply.modified),
  ]);
  const taken = [before?.gone, before?.back].flatMap(dates => Object.values(dates ?? {}));
  return [...dates, ...taken].reduce((last, date) => (date > last ? date : last), latest);
}

const justAfter = (date: string) => new Date(Date.parse(date) + 1).toISOString();

/** An undone change is a change for the others: it gets a date of its own. */
function dated(comment: Annotation, written: Annotation | undefined, now: string): Annotation {
  const { origin: _, marked: _marked, replies, ...own } = comment;
  const shared = compact({ ...own, replies: replies?.map(({ origin: _, ...reply }) => reply) }) as Annotation;
  const changed = contentDate(comment);
  if (!written) return { ...shared, modified: changed };
  if (!differ(shared, written)) return { ...shared, modified: written.modified };
  return { ...shared, modified: changed > written.modified ? changed : now };
}

function saidUnder(comment: Annotation, author: string): SaidUnder | undefined {
  const replies = (comment.replies ?? [])
    .filter(reply => isBy(reply.author, author))
    .map(({ origin: _, ...reply }) => reply);
  const states = statesOf(comment).filter(state => isBy(state.author, author));
  return replies.length || states.length ? { id: comment.id, replies, states } : undefined;
}

/** Two windows of one person have their comments in different orders. */
function contentOf(publication: ReviewPublication) {
  const { comments, said, gone, back, covered } = parsePublication(JSON.stringify(publication)) ?? publication;
  return JSON.stringify([
    comments.toSorted((a, b) => byCodeUnits(a.annotation.id, b.annotation.id)).map(({ page: _, ...entry }) => entry),
    said.toSorted((a, b) => byCodeUnits(a.id, b.id)),
    Object.entries(gone).sort(),
    Object.entries(back).sort(),
    covered.toSorted(),
  ]);
}
