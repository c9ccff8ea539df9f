import { binaryOf } from '../../../../core/comments/file/binariesOf';
import type { Pages } from '../../../../core/document/pageList';
import { createPageNamer, type PageNamer } from '../../../../core/sharedReview/pageNames';
import type { ReviewPublication } from '../../../../core/sharedReview/publication';
import { type OwnWords, presentWords, publish, wordsAtOpening } from '../../../../core/sharedReview/publish';
import { countChanges, receive } from '../../../../core/sharedReview/receive';
import type { ReviewRef } from '../../../../core/sharedReview/reviewFiles';
import { reasonOf } from '../../../../shared/reasonOf';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { nextTask } from '../../../pdf/workers/nextTask';
import { authorState } from '../../../state/comments/author';
import { commentRefusal } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { setNotice, setStatus } from '../../../state/frame/status';
import { keepRemovals, keptRemovals } from '../../../state/sharedReview/keptRemovals';
import { keepReview, keptReview } from '../../../state/sharedReview/keptReviews';
import { reviewExchange, reviewSession } from '../../../state/sharedReview/session';
import type { AppWindow } from '../../../window/appWindow';
import { reviewHere } from '../session/activeReview';
import { aboutGoneAnswers, keepAnswers, keepOwnVersions } from './keepTyped';
import { createPublications } from './publications';
import { createReviewPieces, type ReviewPieces } from './reviewPieces';
import { tellOfOwnVersion } from './tellOfOwnVersion';

/** What a window remembers of the review of its document. */
interface Exchange {
  edition: number;
  review: ReviewRef;
  author: string;
  nameAll: PageNamer;
  pieces: ReviewPieces;
  publications: ReturnType<typeof createPublications>;
  words: OwnWords;
  /** Of the names that he had before: he still speaks for what he has said here under these. */
  former: readonly Exchange[];
  /** For `tellOfOwnVersion`. */
  since: string;
  told: Set<string>;
  /** The files and the pages at the end of the last exchange: while both are the same, there is nothing to do. */
  stamps: string;
  pages?: Pages;
}

const exchanges = new WeakMap<AppWindow, Exchange>();
const running = new WeakMap<AppWindow, Promise<void>>();

const hasSpoken = ({ words, author }: Exchange, pages: Pages) =>
  words.ever.size > 0 || presentWords(pages, author).size > 0;

/** The exchange ends with the document, or for another review. In another folder, or for another author, it goes on anew. */
function exchangeOf(app: AppWindow, review: ReviewRef): Exchange {
  const { edition, opened, pages } = app.get(documentState);
  const { author } = app.get(authorState);
  const present = exchanges.get(app);
  const before = present?.edition === edition && present.review.id === review.id ? present : undefined;
  const isSame = before?.review.folder === review.folder;
  if (isSame && before.author === author) return before;
  const nameAll = before?.nameAll ?? createPageNamer(opened.pages[0]?.sourceId);
  const place = {
    review,
    pieces: isSame ? before.pieces : createReviewPieces(app.platform, review),
    publications: isSame ? before.publications : createPublications(app.platform, review),
    stamps: '',
  };
  const begin = (author: string): Exchange => ({
    ...{ ...place, edition, author, nameAll },
    words: wordsAtOpening(nameAll(opened.pages), author, keptRemovals(review.id, author)),
    former: [],
    since: new Date().toISOString(),
    told: new Set(),
  });
  // What he has said may come back from the folder only: his file may have been closed without it.
  const known = before
    ? [...before.former, ...(hasSpoken(before, pages) ? [before] : [])]
    : keptReview(review.id).names.map(begin);
  const own = known.find(other => other.author === author) ?? begin(author);
  const former = known.filter(other => other !== own).map(other => ({ ...other, ...place }));
  const exchange = { ...own, ...place, former };
  exchanges.set(app, exchange);
  return exchange;
}

/** The document whose pages get the names by which participants know them. Nothing while it can't take part. */
export function reviewedDocument(app: AppWindow) {
  const { arriving, commentsRead, following, beforeDraft } = app.get(documentState);
  const review = app.get(reviewHere);
  const isReady = commentsRead && !arriving && !following && !beforeDraft;
  if (!review || !isReady || !app.get(reviewSession).joined) return undefined;
  const exchange = exchangeOf(app, review);
  const { pages } = app.get(documentState);
  if (exchange.nameAll(pages) !== pages) app.doc.correct(exchange.nameAll);
  return { review, exchange, edition: exchange.edition };
}

/**
 * Publishes the user's comments and takes in those of the others, if the document is in a review that this window has
 * joined. How it went stands in `reviewExchange`: it never fails, and calls that overlap are one.
 */
export function syncComments(app: AppWindow): Promise<void> {
  const present = running.get(app);
  if (present) return present;
  const run = exchangeComments(app)
    .catch(error => app.set(reviewExchange, { error: reasonOf(error) }))
    .finally(() => running.delete(app));
  running.set(app, run);
  return run;
}

async function exchangeComments(app: AppWindow) {
  const document = reviewedDocument(app);
  if (!document) return;
  const refusal = app.get(commentRefusal);
  if (refusal) throw new Error(refusal);
  const { review, exchange } = document;
  const { author, pieces } = exchange;
  const isLeft = () => reviewedDocument(app)?.exchange !== exchange;

  const files = await exchange.publications(author);
  const removed = app.get(reviewSession).settings?.removed ?? [];
  const heard = files.filter(({ publication }) => !removed.includes(publication.author));
  const stamps = heard.map(({ stamp }) => stamp).join('\n');
  if (isLeft()) return;

  if (stamps !== exchange.stamps || exchange.pages !== app.get(documentState).pages) {
    let raw = heard.map(({ publication }) => publication);
    await fetchPieces(app, pieces, raw);
    if (isLeft()) return;
    for (const former of exchange.former.filter(({ author }) => !removed.includes(author))) {
      const own = raw.filter(publication => publication.author === former.author);
      await takeIn(app, own, former, isLeft);
      if (isLeft()) return;
      raw = [...raw.filter(publication => !own.includes(publication)), await send(app, review, former, own)];
    }
    const { changed, gone } = await takeIn(app, raw, exchange, isLeft);
    await nextTask();
    if (isLeft()) return;
    const own = raw.filter(publication => publication.author === author);
    await send(app, review, exchange, own);
    exchange.stamps = stamps;
    if (gone) setNotice(app, gone);
    else if (changed)
      setStatus(app, t('Relecture partagée : {changed} commentaire(s) reçu(s) ou mis à jour.', { changed }));
    tellOfOwnVersion(app, raw, { ...exchange, names: [exchange, ...exchange.former].map(({ author }) => author) });
  }
  const participants = heard
    .map(({ publication, updated }) => ({ author: publication.author, updated }))
    .filter(file => file.author !== author);
  app.set(reviewExchange, { participants, synced: new Date(), error: '' });
}

/** Fetches the pictures and files of the comments that others have, and of what stands here in their place. */
async function fetchPieces(app: AppWindow, pieces: ReviewPieces, publications: readonly ReviewPublication[]) {
  const coming = publications.flatMap(({ comments }) => comments.map(({ annotation }) => annotation));
  const named = coming.filter(comment => binaryOf(comment));
  if (!named.length) return;
  const ids = new Set(named.map(({ id }) => id));
  const here = app.get(documentState).pages.flatMap(({ annotations }) => annotations.filter(({ id }) => ids.has(id)));
  await pieces.learn(here.flatMap(comment => binaryOf(comment) ?? []));
  await pieces.fetch(named.flatMap(comment => binaryOf(comment) ?? []));
}

/** How long the page may be held at a time. */
const HELD_MS = 15;
/** Whoever writes without a pause gets the words of the others all the same. */
const MOST_TRIES = 3;

/** Page by page, while the user goes on. Tells how many comments are others now, and what to say of his answers. */
async function takeIn(
  app: AppWindow,
  raw: readonly ReviewPublication[],
  { author, words, pieces }: Exchange,
  isLeft: () => boolean,
) {
  const publications = raw.map(publication => ({
    ...publication,
    comments: publication.comments.map(entry => {
      const annotation = pieces.received(entry.annotation);
      return annotation === entry.annotation ? entry : { ...entry, annotation };
    }),
  }));
  for (let tries = 1; ; tries++) {
    const { pages } = app.get(documentState);
    const complete = receive(pages, publications, author, words);
    let since = performance.now();
    for (const page of pages) {
      complete([page]);
      if (performance.now() - since < HELD_MS) continue;
      await nextTask();
      since = performance.now();
    }
    if (isLeft()) return { changed: 0, gone: '' };
    const { pages: present } = app.get(documentState);
    if (present !== pages && tries < MOST_TRIES) continue;
    app.doc.receive(present === pages ? complete : receive(present, publications, author, words));
    void keepAnswers(app, present, raw)
      .then(() => keepOwnVersions(app, present))
      .catch(error => setNotice(app, describeLoadError(error)));
    return {
      changed: countChanges(present, app.get(documentState).pages),
      gone: aboutGoneAnswers(app, present, raw),
    };
  }
}

async function send(app: AppWindow, review: ReviewRef, exchange: Exchange, files: readonly ReviewPublication[]) {
  const { author, pieces } = exchange;
  const { pages } = app.get(documentState);
  const own = pages.flatMap(({ annotations }) => annotations.filter(comment => comment.author === author));
  await pieces.send(own.flatMap(comment => binaryOf(comment) ?? []));
  const shared = pages.map(page => ({ ...page, annotations: page.annotations.map(pieces.shared) }));
  const { publication, isNew, words } = publish(shared, author, files, exchange.words);
  if (isNew) await app.platform.reviewPublish(review.folder, review.id, author, JSON.stringify(publication));
  // Only what has reached the folder counts as said.
  exchange.words = words;
  exchange.pages = pages;
  keepRemovals(review.id, author, []);
  const { names } = keptReview(review.id);
  if (words.present.size && !names.includes(author)) keepReview(review.id, { names: [...names, author] });
  return publication;
}

/**
 * To be called when the document was saved: it may be closed before the next exchange, or the folder be away. Then its file
 * lacks what the user has taken back, as an older copy would.
 */
export function noteSaved(app: AppWindow) {
  const document = reviewedDocument(app);
  if (!document) return;
  const { review, exchange } = document;
  for (const { author, words } of [exchange, ...exchange.former]) {
    const left = presentWords(app.get(documentState).saved.pages, author);
    keepRemovals(
      review.id,
      author,
      [...words.present].filter(([key]) => !left.has(key)),
    );
  }
}
