// Bookmarks, named destinations and page numbers: as the user has edited them, or else as the opened files have them.
import { useEffect } from 'react';
import { bookmarksFromOutlines } from '../../../core/document/bookmarks';
import type { DocumentExtras } from '../../../core/document/extras';
import { isPlainNumbering, labelsFromFiles, labelTexts, rangesFromLabels } from '../../../core/document/pageLabels';
import type { Pages } from '../../../core/document/pageList';
import { firstPlaces, sourceIdsOf } from '../../../core/document/pageRef';
import { destinationsFromSources } from '../../../core/links/namedDestinations';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { withPauses } from '../../../core/pdf/steps';
import { t } from '../../i18n';
import { createPauses } from '../../pdf/drawing/inTurn';
import { type DocumentSource, editableDoc } from '../../pdf/opening/source';
import { reportError } from '../../startUp';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { type Derived, defineSlice, derive } from '../../window/slices';
import { documentState } from './document';

/** The ids of the pages, as one text: it stays the same while pages are only turned or written on. */
const pageOrder = derive(
  ({ get }) => [get(documentState).pages],
  pages => pages.map(({ id }) => id).join(),
);

/** Finds the page that stands for a page of a file; another function only when the order is another. */
export const pagePlaces = derive(
  app => [app, app.get(pageOrder)],
  (app, _order) => firstPlaces(app.get(documentState).pages),
);

/** From 1, by page id. */
export const pageNumbers = derive(
  app => [app, app.get(pageOrder)],
  (app, _order): ReadonlyMap<string, number> =>
    new Map(app.get(documentState).pages.map(({ id }, index) => [id, index + 1])),
);

/** One more each time a file's list has been read. */
const readings = defineSlice({ count: 0 });

/**
 * A file is read when its list is first needed, and once. Until all files of the present pages are read there is no
 * list: an edit of one that lacks a file would drop that file's entries for good.
 */
export function listInForce<Item, List>(
  edited: (extras: DocumentExtras) => List | undefined,
  read: (doc: PDFDocument) => Promise<readonly Item[]>,
  place: (files: { sourceId: string; items: readonly Item[] }[], pages: Pages) => List,
) {
  const known = new WeakMap<DocumentSource, readonly Item[]>();
  const begun = new WeakMap<DocumentSource, Promise<unknown>>();

  const unread = derive(
    ({ get }) => [get(documentState).sources, get(readings)],
    (sources, _readings) => sources.find(source => !known.has(source)),
  );
  const list = derive(
    app => {
      const { extras, sources } = app.get(documentState);
      return [app, edited(extras), app.get(unread), sources, app.get(pageOrder)];
    },
    (app, own, awaited, sources, _order): List | null => {
      if (own || awaited) return own ?? null;
      const { pages } = app.get(documentState);
      const byId = new Map(sources.map(source => [source.id, known.get(source)]));
      return place(
        sourceIdsOf(pages, byId.keys()).map(sourceId => ({ sourceId, items: byId.get(sourceId) ?? [] })),
        pages,
      );
    },
  );

  async function readSource(source: DocumentSource) {
    try {
      known.set(source, await read(await editableDoc(source)));
    } catch (error) {
      if (!source.damaged) reportError(t('interface'), error);
      known.set(source, []);
    }
  }

  async function itemsOf(source: DocumentSource) {
    if (!begun.has(source)) begun.set(source, readSource(source));
    await begun.get(source);
    return known.get(source) ?? [];
  }

  async function load(app: AppWindow): Promise<List> {
    for (;;) {
      const [present, source] = [app.get(list), app.get(unread)];
      if (present || !source) return present as List;
      await itemsOf(source);
      app.set(readings, { count: app.get(readings).count + 1 });
    }
  }

  return { list, load, itemsOf };
}

export function useList<List>({ list, load }: { list: Derived<List | null>; load(app: AppWindow): Promise<List> }) {
  const app = useAppWindow();
  const present = useSlice(list);
  useEffect(() => void (present ?? load(app)), [app, load, present]);
  return present;
}

const bookmarks = listInForce(
  extras => extras.outline,
  async doc => {
    const { outlineSteps } = await import('../../../core/links/readOutline');
    return withPauses(outlineSteps(doc), createPauses());
  },
  bookmarksFromOutlines,
);

const destinations = listInForce(
  extras => extras.destinations,
  async doc => {
    const { namedDestSteps } = await import('../../../core/links/destinations');
    return withPauses(namedDestSteps(doc), createPauses());
  },
  destinationsFromSources,
);

/**
 * The bookmarks that come with pages from files of their own. A document with bookmarks of its own must be given them.
 */
export async function bookmarksWith(app: AppWindow, added: Pages) {
  const outlines = sourceIdsOf(added, []).map(async sourceId => {
    const source = app.doc.source(sourceId);
    return { sourceId, items: source ? await bookmarks.itemsOf(source) : [] };
  });
  return bookmarksFromOutlines(await Promise.all(outlines), added);
}

// The hooks give null while the files are being read.
export const loadBookmarks = bookmarks.load;
/** Null before they are loaded. */
export const loadedBookmarks = bookmarks.list;
export const useBookmarks = () => useList(bookmarks);
export const loadDestinations = destinations.load;
export const useDestinations = () => useList(destinations);

const labelRanges = listInForce(
  extras => extras.pageLabels,
  async doc => (await import('../../../core/pages/storedPageLabels')).readPageLabels(doc) ?? [],
  (files, pages) => {
    const labels = new Map(files.map(({ sourceId, items }) => [sourceId, items]));
    return rangesFromLabels(pages, labelsFromFiles(pages, labels));
  },
);

const pageLabels = derive(
  ({ get }) => [get(labelRanges.list), get(documentState).pages],
  (ranges, pages) => (ranges && !isPlainNumbering(ranges, pages) ? labelTexts(ranges, pages) : undefined),
);

/** `texts` are those by which readers name each page, where they are not 1, 2, 3… */
export const usePageNumbering = () => ({ ranges: useList(labelRanges), texts: useSlice(pageLabels) });
