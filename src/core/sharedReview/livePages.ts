// The pages of a live review. Each participant's file tells, for every page that was changed since the review is live, how
// it is now and who has changed it last: so two who work on different pages both keep what they have done.
import { exchange } from '../../shared/exchange';
import { isRecord, parseJson } from '../../shared/json';
import type { Annotation } from '../comments/annotation';
import { checkedComment } from '../comments/checkComment';
import type { TakenComment } from '../comments/takenComment';
import type { Pages } from '../document/pageList';
import { newPageId, type PageRef } from '../document/pageRef';
import { listOf, text } from '../document/soundValues';
import { isPageName } from './pageNames';
import { isDigest } from './publication';
import { soundRecord } from './soundRecord';

type Local = 'id' | 'sourceId' | 'annotations' | 'takenComments' | 'replaces' | 'reviewName' | 'reviewStamp';
/** What has been done to a page. Links lead to the names of pages. */
export type LiveRecord = Omit<PageRef, Local>;

export interface LivePage {
  /** Later ones are greater: see `stampOf`. */
  stamp: string;
  /** The stamps of what it goes on from. Whose change is not among them was not known when it was made. */
  follows?: readonly string[] | undefined;
  /** The digest of the file that the page comes from. */
  source: string;
  record: LiveRecord;
  /** For a page that the others lack. */
  comments: readonly Annotation[];
  /** For which annotations of the file comments stand. */
  taken?: readonly TakenComment[] | undefined;
}

/** All changes that a participant knows of, his own and those of others. */
export interface LiveState {
  /** By the names of pages. */
  pages: Readonly<Record<string, LivePage>>;
  /** Deleted ones, with the stamp of that. */
  gone: Readonly<Record<string, string>>;
  order: { stamp: string; names: readonly string[] };
}

export const NO_CHANGES: LiveState = { pages: {}, gone: {}, order: { stamp: '', names: [] } };

/** Who changes something at the same time as another comes after him by his name. */
const stampOf = (revision: number, author: string) => `${String(revision).padStart(9, '0')} ${author}`;
export const authorOf = (stamp: string) => stamp.slice(10);
const revisionOf = (stamp: string) => Number.parseInt(stamp, 10) || 0;
/** A stamp that leaves no room for later ones would undo whatever is done after it. */
const soundStamp = (value: unknown) => (/^0\d{8} /.test(text(value)) ? text(value) : '');

/** A change that is not known by then has long been seen. */
const MOST_FOLLOWED = 50;

const stampsOf = ({ pages, gone, order }: LiveState) => [
  order.stamp,
  ...Object.values(gone),
  ...Object.values(pages).map(({ stamp }) => stamp),
];
const later = (a = '', b = '') => (a > b ? a : b);

export function joinStates(...states: readonly LiveState[]): LiveState {
  const pages: Record<string, LivePage> = {};
  const gone: Record<string, string> = {};
  let order = NO_CHANGES.order;
  for (const state of states) {
    for (const [name, page] of Object.entries(state.pages))
      if (page.stamp > (pages[name]?.stamp ?? '')) pages[name] = page;
    for (const [name, stamp] of Object.entries(state.gone)) gone[name] = later(stamp, gone[name]);
    if (state.order.stamp > order.stamp) order = state.order;
  }
  return { pages, gone, order };
}

const namesOf = (pages: Pages) => pages.map(({ reviewName = '' }) => reviewName);

const keys = new WeakMap<PageRef, string>();
/** A text that is the same for pages to which the same has been done. */
function keyOf(page: PageRef) {
  const known = keys.get(page);
  if (known !== undefined) return known;
  const {
    id: _,
    annotations: _a,
    takenComments: _t,
    replaces: _r,
    reviewStamp: _s,
    takenLayer,
    objects,
    ...done
  } = page;
  // What its file has of them is read late, and is no change.
  const own = objects.filter(object => !takenLayer?.objects.includes(object));
  const lost = (takenLayer?.objects ?? []).filter(object => !objects.includes(object)).length;
  const key = JSON.stringify([done, own, lost]);
  keys.set(page, key);
  return key;
}

/** How the pages were at the last exchange. */
export interface LiveBase {
  keys: ReadonlyMap<string, string>;
  names: readonly string[];
  /** By their names. */
  pages: ReadonlyMap<string, PageRef>;
}
export const baseOf = (pages: Pages): LiveBase => ({
  keys: new Map(pages.map(page => [page.reviewName ?? '', keyOf(page)])),
  names: namesOf(pages),
  pages: new Map(pages.map(page => [page.reviewName ?? '', page])),
});

/**
 * The document goes on from a file that was just made of it: that is no change, but for pages from which something was
 * redacted there.
 */
export function baseInNewFile(pages: Pages, redacted: ReadonlySet<string>): LiveBase {
  const { keys, ...base } = baseOf(pages);
  return { ...base, keys: new Map([...keys].filter(([name]) => !redacted.has(name))) };
}

export const redactedNames = (pages: Pages) =>
  new Set(namesOf(pages.filter(({ redactions }) => redactions.length > 0)));

export interface OwnChanges {
  /** The names of the pages. */
  pages: ReadonlySet<string>;
  gone: readonly string[];
  isOrderChanged: boolean;
}

/** What was done here since; nothing when nothing was. */
export function ownChanges(pages: Pages, base: LiveBase): OwnChanges | undefined {
  const names = namesOf(pages);
  const changed = pages.filter(page => base.keys.get(page.reviewName ?? '') !== keyOf(page));
  const isOrderChanged = String(names) !== String(base.names);
  if (!changed.length && !isOrderChanged) return undefined;
  const present = new Set(names);
  return { pages: new Set(namesOf(changed)), gone: base.names.filter(name => !present.has(name)), isOrderChanged };
}

/** The state with these changes, which come after all others. `shared` gives a page as it is for others. */
export function withChanges(
  state: LiveState,
  pages: Pages,
  changes: OwnChanges,
  author: string,
  shared: (page: PageRef) => Omit<LivePage, 'stamp'> | undefined,
): { state: LiveState; stamp: string } {
  const stamp = stampOf(Math.max(0, ...stampsOf(state).map(revisionOf)) + 1, author);
  const changed = pages.flatMap(page => {
    const { reviewName = '' } = page;
    const live = changes.pages.has(reviewName) && shared(page);
    const before = state.pages[reviewName];
    const follows = before ? [...(before.follows ?? []), before.stamp].slice(-MOST_FOLLOWED) : [];
    return live ? [[reviewName, { ...live, stamp, follows }] as const] : [];
  });
  return {
    stamp,
    state: {
      pages: { ...state.pages, ...Object.fromEntries(changed) },
      gone: { ...state.gone, ...Object.fromEntries(changes.gone.map(name => [name, stamp])) },
      order: changes.isOrderChanged ? { stamp, names: namesOf(pages) } : state.order,
    },
  };
}

/** What was changed here is in the document already. */
export const withKnown = (
  known: LiveState,
  next: LiveState,
  { pages, gone, isOrderChanged }: OwnChanges,
): LiveState => ({
  pages: { ...known.pages, ...Object.fromEntries(Object.entries(next.pages).filter(([name]) => pages.has(name))) },
  gone: { ...known.gone, ...Object.fromEntries(Object.entries(next.gone).filter(([name]) => gone.includes(name))) },
  order: isOrderChanged ? next.order : known.order,
});

/** The state that a document has which was opened with the changes up to its stamps: what is older is in it, or was undone. */
export function stateInFile(pages: Pages, state: LiveState): LiveState {
  const last = pages.reduce((stamp, { reviewStamp }) => later(stamp, reviewStamp), '');
  const stamps = new Map(pages.map(({ reviewName = '', reviewStamp = '' }) => [reviewName, reviewStamp]));
  const isIn = (name: string, stamp: string) => stamp <= (stamps.get(name) ?? last);
  return {
    pages: Object.fromEntries(Object.entries(state.pages).filter(([name, { stamp }]) => isIn(name, stamp))),
    gone: Object.fromEntries(Object.entries(state.gone).filter(([, stamp]) => stamp <= last)),
    order: state.order.stamp <= last ? state.order : NO_CHANGES.order,
  };
}

const isAlive = ({ pages, gone }: LiveState, name: string) => (pages[name]?.stamp ?? '') >= (gone[name] ?? '');

/** The names of the pages that `take` will need: changed by others, and not gone. */
export const comingPages = (known: LiveState, next: LiveState) =>
  Object.keys(next.pages).filter(
    name => (next.pages[name]?.stamp ?? '') > (known.pages[name]?.stamp ?? '') && isAlive(next, name),
  );

/**
 * Takes what has come since `known` into any state of the document. `pageOf` makes the local page of a shared one. Pages
 * that the others don't know stay behind the one that they follow.
 */
export function take(
  known: LiveState,
  next: LiveState,
  pageOf: (name: string, local?: PageRef) => PageRef | undefined,
) {
  const coming = new Set(comingPages(known, next));
  const leaving = new Set(
    Object.keys(next.gone).filter(name => !isAlive(next, name) && (next.gone[name] ?? '') > (known.gone[name] ?? '')),
  );
  const added = new Map<string, PageRef | undefined>();
  const done = new Map<PageRef, PageRef>();
  const isReordered = next.order.stamp > known.order.stamp;
  const ranks = new Map(next.order.names.map((name, rank) => [name, rank]));

  function changed(page: PageRef) {
    const name = page.reviewName ?? '';
    if (!coming.has(name)) return page;
    const result = done.get(page) ?? pageOf(name, page) ?? page;
    done.set(page, result);
    return result;
  }
  function addedPage(name: string) {
    if (!added.has(name)) added.set(name, pageOf(name));
    return added.get(name) ?? [];
  }

  return (pages: Pages): Pages => {
    const present = new Set(namesOf(pages));
    const left = pages.filter(({ reviewName = '' }) => !leaving.has(reviewName)).map(changed);
    const more = [...coming].filter(name => !present.has(name)).flatMap(addedPage);
    const all = isReordered || more.length ? inOrder([...left, ...more], ranks) : left;
    // A document keeps a page.
    if (!all.length) return pages;
    return all.length === pages.length && all.every((page, index) => page === pages[index]) ? pages : all;
  };
}

function inOrder(pages: Pages, ranks: ReadonlyMap<string, number>): Pages {
  let before = -1;
  const placed = pages.map((page, index) => {
    before = ranks.get(page.reviewName ?? '') ?? before;
    return { page, rank: before, isKnown: ranks.has(page.reviewName ?? ''), index };
  });
  return placed
    .sort((a, b) => a.rank - b.rank || Number(b.isKnown) - Number(a.isKnown) || a.index - b.index)
    .map(({ page }) => page);
}

/** A page for the others: `known` gives the digests of pictures, and `names` those of the pages that links lead to. */
export function sharedRecord(
  page: PageRef,
  digestOf: (id: string) => string | undefined,
  names: ReadonlyMap<string, string>,
) {
  const {
    id: _,
    sourceId: _s,
    replaces: _r,
    reviewName: _n,
    reviewStamp: _t,
    annotations,
    takenComments,
    ...record
  } = page;
  const shared = <Data>(data: Data) =>
    exchange(data, (value, key) =>
      typeof value !== 'string' ? undefined : key === 'pageId' ? names.get(value) : digestOf(value),
    );
  return { record: shared(record), comments: shared(annotations), taken: shared(takenComments) };
}

/** A received page as it is here. `local` is the page that it takes the place of; the comments of that one stay. */
export function localPage(
  { record, comments, taken }: LivePage,
  name: string,
  place: { sourceId: string; stamp: string },
  local: PageRef | undefined,
  binaryOf: (digest: string) => string | undefined,
  ids: ReadonlyMap<string, string>,
): PageRef {
  const own = <Data>(data: Data) =>
    exchange(data, (value, key) => {
      if (typeof value !== 'string') return undefined;
      return key === 'pageId' ? ids.get(value) : isDigest(value) ? binaryOf(value) : undefined;
    });
  const { takenLayer, objects, ...done } = own(record);
  const isSameFile = local?.sourceId === place.sourceId && local.pageIndex === record.pageIndex;
  const read = isSameFile ? local.takenComments : own(taken);
  const annotations = isSameFile ? local.annotations : asTaken(local?.annotations ?? own(comments), read ?? []);
  // Objects count as unchanged only while they are the same.
  const texts = new Map(takenLayer?.objects.map(object => [JSON.stringify(object), object]));
  const former = local && !isSameFile && { id: local.id, sourceId: local.sourceId, pageIndex: local.pageIndex };
  const replaces = [...(local?.replaces ?? []), ...(former ? [former] : [])];
  return {
    ...done,
    ...(takenLayer && { takenLayer }),
    objects: objects.map(object => texts.get(JSON.stringify(object)) ?? object),
    id: local?.id ?? newPageId(),
    sourceId: place.sourceId,
    reviewName: name,
    reviewStamp: place.stamp,
    annotations,
    ...(read && { takenComments: read }),
    ...(replaces.length && { replaces }),
  };
}

/** Which annotation a comment stands for is told by its file. */
const asTaken = (comments: readonly Annotation[], taken: readonly TakenComment[]) =>
  comments.map(({ origin: _, replies, ...comment }) => {
    const found = taken.find(({ read }) => read.id === comment.id);
    const originOf = (id: string) => found?.read.replies?.find(reply => reply.id === id)?.origin;
    const answers = replies?.map(({ origin: _, ...reply }) => {
      const origin = originOf(reply.id);
      return { ...reply, ...(origin !== undefined && { origin }) };
    });
    return { ...comment, ...(answers && { replies: answers }), ...(found && { origin: found.index }) } as Annotation;
  });

function soundPage(value: unknown): LivePage | undefined {
  const { stamp, source, record, comments, taken, follows } = isRecord(value) ? value : {};
  const sound = soundRecord(record);
  if (!sound || !soundStamp(stamp) || !isDigest(source)) return undefined;
  const isTaken = (entry: unknown) =>
    isRecord(entry) && Number.isInteger(entry.index) && !!text(entry.annotationId) && Array.isArray(entry.thread);
  const read = listOf(taken, entry => {
    const comment = isRecord(entry) && isTaken(entry) ? checkedComment(entry.read) : undefined;
    return comment && { ...(entry as TakenComment), read: withOrigins(comment, (entry as TakenComment).read) };
  });
  return {
    stamp: text(stamp),
    ...(Array.isArray(follows) && { follows: follows.map(text) }),
    source,
    record: sound,
    comments: listOf(comments, comment => checkedComment(comment)),
    ...(Array.isArray(taken) && { taken: read }),
  };
}

/** `checkedComment` leaves them out, since they hold for one file only: here it is the same. */
function withOrigins(comment: Annotation, { origin, replies: raw = [] }: Annotation): Annotation {
  const replies = comment.replies?.map(reply => {
    const rank = raw.find(({ id }) => id === reply.id)?.origin;
    return Number.isInteger(rank) ? { ...reply, origin: rank as number } : reply;
  });
  return { ...comment, ...(replies && { replies }), ...(Number.isInteger(origin) && { origin: origin as number }) };
}

/** What others have published; nothing for a file that is no such state. */
export function parseLiveState(json: string | null): (LiveState & { author: string }) | undefined {
  const value = parseJson(json ?? undefined);
  if (!isRecord(value) || typeof value.author !== 'string' || !isRecord(value.pages)) return undefined;
  const order = isRecord(value.order) ? value.order : {};
  const names = listOf(order.names, name => (isPageName(name) ? name : undefined));
  return {
    author: value.author,
    pages: Object.fromEntries(
      Object.entries(value.pages).flatMap(([name, page]) => {
        const sound = isPageName(name) && soundPage(page);
        return sound ? [[name, sound]] : [];
      }),
    ),
    gone: Object.fromEntries(
      Object.entries(isRecord(value.gone) ? value.gone : {}).flatMap(([name, stamp]) =>
        isPageName(name) && soundStamp(stamp) ? [[name, soundStamp(stamp)]] : [],
      ),
    ),
    order: { stamp: names.length ? soundStamp(order.stamp) : '', names },
  };
}
