import type { BinaryId } from '../../../../core/document/binaries';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { joinPages } from '../../../../core/sharedReview/joinPages';
import {
  authorOf,
  baseInNewFile,
  baseOf,
  comingPages,
  joinStates,
  type LiveBase,
  type LiveState,
  localPage,
  NO_CHANGES,
  ownChanges,
  parseLiveState,
  redactedNames,
  sharedRecord,
  stateInFile,
  take,
  withChanges,
  withKnown,
} from '../../../../core/sharedReview/livePages';
import { participantName, reviewDir } from '../../../../core/sharedReview/reviewFiles';
import { exchange } from '../../../../shared/exchange';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { binaries } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { setNotice } from '../../../state/frame/status';
import { reviewSession } from '../../../state/sharedReview/session';
import type { AppWindow } from '../../../window/appWindow';
import { keepTyped } from './keepTyped';
import { createLiveSources, type LiveSources } from './liveSources';
import { reviewedDocument } from './syncComments';

/** What a window remembers while pages are shared. */
interface LiveExchange {
  /** The exchange of comments to which it belongs. */
  of: object;
  sources: LiveSources;
  base: LiveBase;
  /** The first source of the document as it was opened: another one says that it goes on from a new file. */
  fileId: string | undefined;
  /** Pages with zones to redact. */
  redacted: ReadonlySet<string>;
  /** All changes that this document has. */
  known: LiveState;
  /** When the files of the others were written that have been read. */
  seen: Map<string, number>;
  read: Map<string, LiveState & { author: string }>;
  isStarted: boolean;
  /** What the pages were made of that were published here last, by their names. */
  published: Map<string, { stamp: string; from: PageRef }>;
}

const exchanges = new WeakMap<AppWindow, LiveExchange>();

/** The documents, by their editions, whose pages were not shared at some time. */
const rested = new WeakMap<AppWindow, number>();

/** The pages as the others know them: what was done since is to be published. */
function sharedSince(app: AppWindow, review: string, nameAll: (pages: Pages) => Pages) {
  const { edition, opened, pages } = app.get(documentState);
  const isSharedSinceOpening = opened.extras.review?.id === review && rested.get(app) !== edition;
  return isSharedSinceOpening ? nameAll(opened.pages) : pages;
}

const fileOf = (app: AppWindow) => app.get(documentState).opened.pages[0]?.sourceId;

/**
 * One round of a live session: takes the pages that others have changed, then publishes those changed here. To be called
 * at each cycle while the settings are `live`. Answers whose pages came, for the status bar; null when none did.
 */
export async function exchangePages(app: AppWindow): Promise<string | null> {
  const document = reviewedDocument(app);
  if (!document) return null;
  const { review, exchange: of } = document;
  const { author, pieces } = of;
  const before = exchanges.get(app);
  const live: LiveExchange =
    before?.of === of
      ? before
      : {
          of,
          sources: createLiveSources(app, review),
          base: baseOf(sharedSince(app, review.id, of.nameAll)),
          fileId: fileOf(app),
          redacted: new Set(),
          known: NO_CHANGES,
          seen: new Map(),
          read: new Map(),
          isStarted: false,
          published: new Map(),
        };
  exchanges.set(app, live);
  const isLeft = () => reviewedDocument(app)?.exchange !== of || exchanges.get(app) !== live;
  const own = `${participantName(author)}.json`;
  const folder = `${reviewDir(review.id)}/etat`;

  await readStates(app, live, review.folder, folder, own);
  const removed = app.get(reviewSession).settings?.removed ?? [];
  const states = [...live.read.values()].filter(state => !removed.includes(state.author));
  const whole = joinStates(live.known, ...states);
  if (isLeft()) return null;
  if (!live.isStarted) {
    live.known = stateInFile(app.get(documentState).pages, whole);
    live.isStarted = true;
  }

  await live.sources.learn();
  if (live.fileId !== fileOf(app)) {
    live.fileId = fileOf(app);
    live.base = baseInNewFile(app.get(documentState).pages, live.redacted);
  }
  live.redacted = redactedNames(app.get(documentState).pages);
  await joinTheirs(app, live, whole, { pieces, isLeft });
  if (isLeft()) return null;
  const { pages } = app.get(documentState);
  const changes = ownChanges(pages, live.base);
  let next = whole;
  if (changes) {
    const changed = pages.filter(({ reviewName = '' }) => changes.pages.has(reviewName));
    const held = picturesOf(changed);
    await pieces.send(held);
    const used = changed.flatMap(page => live.sources.digestOf(page.sourceId) ?? []);
    await live.sources.send(used);
    if (isLeft()) return null;
    const names = new Map(pages.map(({ id, reviewName = '' }) => [id, reviewName]));
    const shared = (page: PageRef) => {
      const source = live.sources.digestOf(page.sourceId);
      return source ? { source, ...sharedRecord(page, pieces.digestFor, names) } : undefined;
    };
    const made = withChanges(whole, pages, changes, author, shared);
    next = made.state;
    await app.platform.reviewFiles.write(review.folder, `${folder}/${own}`, JSON.stringify({ author, ...next }));
    if (isLeft()) return null;
    live.known = withKnown(live.known, next, changes);
    for (const name of changes.pages) {
      const from = live.base.pages.get(name);
      if (from) live.published.set(name, { stamp: made.stamp, from });
    }
    const stamped = new Set(changed);
    app.doc.correct(all => all.map(page => (stamped.has(page) ? { ...page, reviewStamp: made.stamp } : page)));
    live.base = baseOf(pages);
  }
  return takeIn(app, live, next, { pieces, isLeft });
}

async function readStates(app: AppWindow, live: LiveExchange, common: string, folder: string, own: string) {
  const { reviewFiles } = app.platform;
  for (const { name, mtime } of await reviewFiles.list(common, folder)) {
    if (live.seen.get(name) === mtime) continue;
    const text = await reviewFiles.read(common, `${folder}/${name}`);
    // Held back by a server or a virus scanner, it must not be replaced by less than it says: the next round tries again.
    if (text === null && name === own && !live.isStarted) throw new Error('the own changes can’t be read');
    const state = parseLiveState(text);
    if (!state) continue;
    live.seen.set(name, mtime);
    live.read.set(name, state);
  }
}

const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;

/** Whatever picture or file is named anywhere in the records. */
function picturesOf(pages: readonly PageRef[]) {
  const found = new Set<BinaryId>();
  exchange(pages, value => {
    if (typeof value === 'string' && UUID.test(value) && binaries.get(value)) found.add(value);
    return undefined;
  });
  return found;
}

interface Taking {
  pieces: NonNullable<ReturnType<typeof reviewedDocument>>['exchange']['pieces'];
  isLeft(): boolean;
}

/** The files and pictures of these pages. */
async function fetchPages(live: LiveExchange, { pages }: LiveState, names: readonly string[], { pieces }: Taking) {
  for (const name of names) {
    const page = pages[name];
    if (!page) continue;
    await live.sources.fetch(page.source, t('Pages de {author}.pdf', { author: authorOf(page.stamp) }));
    const digests = new Set<string>();
    exchange(page, (value, key) => {
      if (key !== 'source' && typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)) digests.add(value);
      return undefined;
    });
    await pieces.fetch(digests);
  }
}

/** Makes local pages of shared ones whose files are here. */
function pageMaker(app: AppWindow, live: LiveExchange, state: LiveState, { pieces }: Taking) {
  const ids = new Map(app.get(documentState).pages.map(({ id, reviewName = '' }) => [reviewName, id]));
  return (name: string, local?: PageRef) => {
    const page = state.pages[name];
    const source = page && live.sources.sourceOf(page.source);
    return page && source && localPage(page, name, { sourceId: source.id, stamp: page.stamp }, local, pieces.idOf, ids);
  };
}

/**
 * What a page was before it was changed here, if whoever has published it did not know of that: both have finished in the
 * same moment.
 */
function commonOrigin({ published }: LiveExchange, { pages }: LiveState, name: string) {
  const own = published.get(name);
  const { stamp, follows } = pages[name] ?? {};
  return own && follows && stamp !== own.stamp && !follows.includes(own.stamp) ? own.from : undefined;
}

/** Pages that were changed here and by others since the last round get what those have done, and then go to all. */
async function joinTheirs(app: AppWindow, live: LiveExchange, whole: LiveState, taking: Taking) {
  const changed = ownChanges(app.get(documentState).pages, live.base)?.pages;
  const names = new Set(comingPages(live.known, whole).filter(name => changed?.has(name)));
  if (!names.size) return;
  await fetchPages(live, whole, [...names], taking);
  if (taking.isLeft()) return;
  const pageOf = pageMaker(app, live, whole, taking);
  const joined = new Map<PageRef, PageRef>();
  app.doc.receive(pages =>
    pages.map(page => {
      const { reviewName = '' } = page;
      const base = names.has(reviewName) && (commonOrigin(live, whole, reviewName) ?? live.base.pages.get(reviewName));
      const theirs = base && (joined.get(page) ?? pageOf(reviewName, page));
      if (!theirs) return page;
      const result = joined.get(page) ?? joinPages(base, page, theirs);
      joined.set(page, result);
      return result;
    }),
  );
  // A page that has come with its file is no new file of the document.
  live.fileId = fileOf(app);
}

async function takeIn(app: AppWindow, live: LiveExchange, next: LiveState, taking: Taking) {
  const { isLeft } = taking;
  const coming = comingPages(live.known, next);
  const from = (name: string) => authorOf(next.pages[name]?.stamp ?? '');
  await fetchPages(live, next, coming, taking);
  if (isLeft()) return null;

  // A page whose file isn't there yet comes with a later round.
  const isThere = (name: string) => {
    const page = next.pages[name];
    const source = page && live.sources.sourceOf(page.source);
    return !!source && page.record.pageIndex < source.sizes.length;
  };
  const missing = coming.filter(name => !isThere(name));
  const ready: LiveState = {
    ...next,
    pages: Object.fromEntries(
      Object.entries(next.pages).flatMap(([name, page]) => {
        const now = missing.includes(name) ? live.known.pages[name] : page;
        return now ? [[name, now]] : [];
      }),
    ),
  };
  const { pages } = app.get(documentState);
  const late = ownChanges(pages, live.base);
  // Something was done meanwhile: that goes first.
  if (late) return null;
  const pageOf = pageMaker(app, live, ready, taking);
  /** What others have made of pages that keep a change from here, which is to be published again. */
  const theirs = new Map<string, PageRef>();
  const joinedPage = (name: string, local?: PageRef) => {
    const page = pageOf(name, local);
    const from = local && commonOrigin(live, ready, name);
    if (!page || !from) return page;
    theirs.set(name, page);
    const { id, reviewStamp, annotations } = page;
    return { ...joinPages(from, page, local), id, reviewStamp, annotations };
  };
  app.doc.receive(take(live.known, ready, joinedPage));
  app.doc.releaseUnused();
  live.fileId = fileOf(app);
  const after = app.get(documentState).pages;
  const changed = after !== pages;
  void keepTyped(app, pages, next.gone).catch(error => setNotice(app, describeLoadError(error)));
  live.known = ready;
  live.base = baseOf(after.map(page => theirs.get(page.reviewName ?? '') ?? page));
  const [first] = coming.filter(isThere);
  return changed ? (first ? from(first) : authorOf(next.order.stamp)) : null;
}

/** To be called at each cycle while they are not: what is changed meanwhile is not published. */
export function restPages(app: AppWindow): void {
  exchanges.delete(app);
  rested.set(app, app.get(documentState).edition);
}
