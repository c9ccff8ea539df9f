import { commentPlacer, keepCommentIds, type ReadComments } from '../../../core/comments/placeComments';
import type { DocumentExtras } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import { type PageRef, placeOf } from '../../../core/document/pageRef';
import type { Pause } from '../../../core/pdf/file/readFile';
import { createPauses, giveWay } from '../../pdf/drawing/inTurn';
import { loadPageReader } from '../../pdf/opening/openSource';
import type { DocumentSource } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { binaries } from '../comments/comments';
import { viewArea, viewPosition } from '../viewer/viewer';
import { type DocumentSnapshot, documentState } from './document';

/**
 * After so long, comments read out of view join the document: each time, all that follows from its pages is worked out
 * anew.
 */
const JOIN_MS = 1000;

async function commentsOf(page: PageRef, source: DocumentSource, extras: DocumentExtras, pause: Pause) {
  const { takeOverPage } = await loadPageReader();
  return takeOverPage(page, source, extras, binaries, pause);
}

/** The pages in view, and the ones beside them. */
function pagesInView(app: Pick<AppWindow, 'get'>, pages: Pages) {
  const { area } = app.get(viewArea);
  const seen = area ? [area, ...area.others].map(({ index }) => index) : [app.get(viewPosition).current];
  return pages.slice(Math.max(Math.min(...seen) - 1, 0), Math.max(...seen) + 2);
}

/** What was found on pages of files, by `placeOf`: nothing where there is no comment. */
type FoundComments = Map<string, ReadComments | undefined>;

export type CommentReading = ReturnType<typeof createCommentReading>;

/**
 * Reads the comments of a document that is shown: those in view first, the rest while the window goes on. From time to
 * time, and at the end, `join` gets a function that gives pages what was found on them.
 */
export function createCommentReading(
  app: Pick<AppWindow, 'get'>,
  sourceOf: (id: string) => DocumentSource | undefined,
  join: (place: (pages: Pages) => Pages) => void,
) {
  /** Of all comments that were read from the document's files. */
  let ids = new Set<string>();
  /** Names the pages of files that have no comments: their records stay as they are. */
  const bare = new Set<string>();
  let isReading = false;

  const lacks = (page: PageRef) => !page.takenComments && !bare.has(placeOf(page));
  const present = () => app.get(documentState).pages;

  function hand(found: FoundComments) {
    for (const [place, comments] of found) if (!comments) bare.add(place);
    join(commentPlacer(found, ids));
  }

  async function readAll() {
    // The picture of a page comes before its comments.
    await giveWay();
    const pause = createPauses();
    let found: FoundComments = new Map();
    let [hasView, since] = [false, performance.now()];
    let [pages, next] = [present(), 0];
    const isNext = (page: PageRef) => lacks(page) && !found.has(placeOf(page));
    for (;;) {
      // Another document has taken the place of this one, and isn't known yet: `goOn` comes back to it.
      if (app.get(documentState).arriving) return;
      if (pages !== present()) [pages, next] = [present(), 0];
      const inView = pagesInView(app, pages).find(isNext);
      while (!inView && pages[next] && !isNext(pages[next] as PageRef)) next++;
      const page = inView ?? pages[next];
      if (!page) return hand(found);

      if ((hasView && !inView) || performance.now() - since > JOIN_MS) {
        hand(found);
        [found, hasView, since] = [new Map(), false, performance.now()];
      }
      const source = sourceOf(page.sourceId);
      found.set(placeOf(page), source && (await commentsOf(page, source, app.get(documentState).extras, pause)));
      hasView ||= !!inView;
      const wait = pause();
      if (wait) await wait;
    }
  }

  function goOn() {
    const { arriving, following, commentsRead } = app.get(documentState);
    if (isReading || arriving || following || commentsRead) return;
    isReading = true;
    // A failure would only come again.
    void readAll().then(() => {
      isReading = false;
      goOn();
    });
  }

  return {
    /** For another document. */
    begin(pages: Pages) {
      ids = new Set(pages.flatMap(page => page.annotations.map(({ id }) => id)));
    },
    isComplete: (pages: Pages) => !pages.some(lacks),
    /** To be called after every change of the document. */
    goOn,

    /** The pages of a file that was just written of others, with the comments of those: they keep their ids. */
    async again({ pages: written, extras }: DocumentSnapshot, before: Pages) {
      const pause = createPauses();
      const pages: PageRef[] = [];
      for (const [index, page] of written.entries()) {
        const [source, { annotations = [], objects = [] }] = [sourceOf(page.sourceId), before[index] ?? {}];
        const hasMore = annotations.length > 0 || objects.length > 0;
        const found = source && hasMore ? await commentsOf(page, source, extras, pause) : undefined;
        const added = found?.takenLayer && { objects: found.takenLayer.objects };
        pages.push({ ...page, ...(found && keepCommentIds(found, annotations)), ...added });
        const wait = pause();
        if (wait) await wait;
      }
      return pages;
    },
  };
}
