import type { BinaryId } from '../../../../core/document/binaries';
import type { PageRef } from '../../../../core/document/pageRef';
import {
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
import { binaries } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { reviewSession } from '../../../state/sharedReview/session';
import type { AppWindow } from '../../../window/appWindow';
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
}

const exchanges = new WeakMap<AppWindow, LiveExchange>();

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
          base: baseOf(app.get(documentState).pages),
          fileId: fileOf(app),
          redacted: new Set(),
          known: NO_CHANGES,
          seen: new Map(),
          read: new Map(),
          isStarted: false,
        };
  exchanges.set(app, live);
  const isLeft = () => reviewedDocument(app)?.exchange !== of || exchanges.get(app) !== live;
  const own = `${participantName(author)}.json`;
  const folder = `${reviewDir(review.id)}/etat`;

  await readStates(app, live, review.folder, folder);
  const removed = app.get(reviewSession).settings?.removed ?? [];
  const states = [...live.read.values()].filter(state => !removed.includes(state.author));
  const whole = joinStates(live.known, ...states);
  if (isLeft()) return null;
  if (!live.isStarted) {
    live.known = stateInFile(app.get(documentState).pages, whole);
    live.isStarted = true;
  }

  // What was changed on both sides is the later one's: here that is this window's.
  await live.sources.learn();
  const { pages } = app.get(documentState);
  if (live.fileId !== fileOf(app)) {
    live.fileId = fileOf(app);
    live.base = baseInNewFile(pages, live.redacted);
  }
  live.redacted = redactedNames(pages);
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
    const stamped = new Set(changed);
    app.doc.correct(all => all.map(page => (stamped.has(page) ? { ...page, reviewStamp: made.stamp } : page)));
    live.base = baseOf(pages);
  }
  return takeIn(app, live, next, { pieces, isLeft });
}

async function readStates(app: AppWindow, live: LiveExchange, common: string, folder: string) {
  const { reviewFiles } = app.platform;
  for (const { name, mtime } of await reviewFiles.list(common, folder)) {
    if (live.seen.get(name) === mtime) continue;
    const state = parseLiveState(await reviewFiles.read(common, `${folder}/${name}`));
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

async function takeIn(app: AppWindow, live: LiveExchange, next: LiveState, { pieces, isLeft }: Taking) {
  const coming = comingPages(live.known, next);
  const from = (name: string) => next.pages[name]?.stamp.slice(10) ?? '';
  for (const name of coming) {
    const page = next.pages[name];
    if (!page) continue;
    await live.sources.fetch(page.source, t('Pages de {author}.pdf', { author: from(name) }));
    const digests = new Set<string>();
    exchange(page, (value, key) => {
      if (key !== 'source' && typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)) digests.add(value);
      return undefined;
    });
    await pieces.fetch(digests);
  }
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
  const ids = new Map(pages.map(({ id, reviewName = '' }) => [reviewName, id]));
  app.doc.receive(
    take(live.known, ready, (name, local) => {
      const page = ready.pages[name];
      const source = page && live.sources.sourceOf(page.source);
      return (
        page && source && localPage(page, name, { sourceId: source.id, stamp: page.stamp }, local, pieces.idOf, ids)
      );
    }),
  );
  app.doc.releaseUnused();
  const after = app.get(documentState).pages;
  const changed = after !== pages;
  live.known = ready;
  live.base = baseOf(after);
  const [first] = coming.filter(isThere);
  return changed ? (first ? from(first) : next.order.stamp.slice(10)) : null;
}

/** To be called at each cycle while they are not: what is changed meanwhile is not published. */
export function restPages(app: AppWindow): void {
  exchanges.delete(app);
}
