import type { Pages } from '../../core/document/pageList';
import type { AppWindow } from '../window/appWindow';
import { defineSlice, derive } from '../window/slices';
import { documentState } from './document/document';
import { goTo, isInView } from './viewer/viewer';

export interface CommentSelection {
  pageId: string;
  annotationId: string;
}

/** A redaction zone, by its place in the page's list. */
export interface ContentSelection {
  pageId: string;
  redactionIndex: number;
}

/** Things of one kind on one page, in the order in which they were chosen: the first is the model for the others. */
export interface PlacedSelection {
  pageId: string;
  ids: readonly string[];
}

export interface TextBlockSelection {
  pageId: string;
  key: string;
}

export type Modifiers = Pick<MouseEvent, 'shiftKey' | 'ctrlKey'>;

export const selection = defineSlice({
  /** The ids of the selected pages. */
  pages: new Set() as ReadonlySet<string>,
  /** From where a click with Shift selects. */
  anchor: null as string | null,
  /** The `pages` that a simple click in the view has selected: only as long as one sees it. */
  passing: null as ReadonlySet<string> | null,
  /** The `pages` that are selected because they have just come. */
  arrived: null as ReadonlySet<string> | null,
  comment: null as CommentSelection | null,
  content: null as ContentSelection | null,
  textBlock: null as TextBlockSelection | null,
  links: null as PlacedSelection | null,
  /** The fields of a form, to be changed. */
  fields: null as PlacedSelection | null,
  /** What the editor has put on a page. */
  objects: null as PlacedSelection | null,
  /** The page's own images and drawings, by their keys. */
  pageObjects: null as PlacedSelection | null,
  /** The part of a page whose reading is being set. */
  readingZones: null as PlacedSelection | null,
});

const NOTHING_ON_PAGES = {
  comment: null,
  content: null,
  textBlock: null,
  links: null,
  fields: null,
  objects: null,
  pageObjects: null,
  readingZones: null,
};
type Kind = keyof typeof NOTHING_ON_PAGES;
type Selection = ReturnType<typeof selection.load>;

const NONE_CHOSEN: ReadonlySet<string> = new Set();

/** The pages that the user has selected himself: who prints or sends after adding some means the whole document. */
export const pagesChosen = ({ pages, arrived }: Selection) => (pages === arrived ? NONE_CHOSEN : pages);

const NO_PAGES = { pages: new Set<string>(), passing: null };

/** Either one thing on a page is selected or pages are, so that Delete removes what the user has clicked last. */
export const selectOnPage = <Chosen extends Kind>(app: AppWindow, kind: Chosen, chosen: Selection[Chosen]) =>
  app.set(selection, { ...(chosen && { ...NOTHING_ON_PAGES, ...NO_PAGES }), [kind]: chosen });

export type PlacedKind = 'links' | 'fields' | 'objects' | 'pageObjects' | 'readingZones';
const NONE: readonly string[] = [];

export const selectPlaced = (app: AppWindow, kind: PlacedKind, pageId: string, ids: readonly string[]) =>
  selectOnPage(app, kind, ids.length ? { pageId, ids } : null);

/** Of the selection, the things of one kind on one page. */
export const placedOn = (kind: PlacedKind, pageId: string) => (selected: Selection) =>
  selected[kind]?.pageId === pageId ? selected[kind].ids : NONE;

/** With Shift a click selects from the first one on. */
export const selectPages = (app: AppWindow, pages: Pages) =>
  app.set(selection, { ...NOTHING_ON_PAGES, pages: new Set(pages.map(({ id }) => id)), anchor: pages[0]?.id ?? null });

export function selectArrived(app: AppWindow, pages: Pages) {
  selectPages(app, pages);
  app.set(selection, { arrived: app.get(selection).pages });
}

/** What can be deleted. Of several things that are selected, the first goes. */
const DELETED_FIRST = ['links', 'textBlock', 'fields', 'objects', 'pageObjects', 'content', 'comment'] as const;
export type Deletable = (typeof DELETED_FIRST)[number] | 'pages';

export const deletable = derive(
  ({ get }) => [get(selection)],
  (selected): Deletable | undefined =>
    DELETED_FIRST.find(kind => selected[kind]) ?? (selected.pages.size ? 'pages' : undefined),
);

/** By a click on a page or its thumbnail: Shift takes all from the anchor on, Ctrl adds or removes one. */
export function selectPage(app: AppWindow, pageId: string, { shiftKey, ctrlKey }: Modifiers) {
  const ids = app.get(documentState).pages.map(({ id }) => id);
  const { pages, anchor } = app.get(selection);
  const [from, to] = [ids.indexOf(anchor ?? ''), ids.indexOf(pageId)];
  if (shiftKey && from >= 0)
    return app.set(selection, {
      ...NOTHING_ON_PAGES,
      pages: new Set(ids.slice(Math.min(from, to), Math.max(from, to) + 1)),
    });
  const chosen = new Set(ctrlKey ? pages : []);
  if (!chosen.delete(pageId)) chosen.add(pageId);
  app.set(selection, { ...NOTHING_ON_PAGES, pages: chosen, anchor: pageId });
}

/**
 * Such a selection ends when the page leaves the view: one would no longer think of it, and delete or turn it unseen.
 */
export function selectPageInView(app: AppWindow, pageId: string, click: Modifiers) {
  selectPage(app, pageId, click);
  if (!click.shiftKey && !click.ctrlKey) app.set(selection, { passing: app.get(selection).pages });
}

export function endPassingSelection(app: AppWindow) {
  const { pages, passing } = app.get(selection);
  if (pages === passing) app.set(selection, NO_PAGES);
}

/**
 * Nobody is to change pages that he no longer sees: where none of them is in view, the view goes to the one chosen
 * last.
 */
export function showSelectedPages(app: AppWindow) {
  const { pages: selected, anchor } = app.get(selection);
  const chosen = app.get(documentState).pages.flatMap(({ id }, index) => (selected.has(id) ? { id, index } : []));
  if (chosen.some(({ index }) => isInView(app, index))) return;
  const last = chosen.find(({ id }) => id === anchor) ?? chosen[0];
  if (last) goTo(app, last.index);
}

export function deselectEverything(app: AppWindow) {
  app.set(selection, { ...NOTHING_ON_PAGES, pages: new Set() });
  getSelection()?.removeAllRanges();
}
