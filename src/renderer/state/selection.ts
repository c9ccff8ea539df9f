import type { AppWindow } from '../window/appWindow';
import { defineSlice } from '../window/slices';

export interface CommentSelection {
  pageId: string;
  annotationId: string;
}

/** An added object, or a redaction zone by its place in the page's list. */
export type ContentSelection = { pageId: string; objectId: string } | { pageId: string; redactionIndex: number };

export interface FieldSelection {
  pageId: string;
  fieldId: string;
}

export interface TextBlockSelection {
  pageId: string;
  key: string;
}

export const selection = defineSlice({
  /** Their ids. */
  pages: new Set() as ReadonlySet<string>,
  comment: null as CommentSelection | null,
  content: null as ContentSelection | null,
  field: null as FieldSelection | null,
  textBlock: null as TextBlockSelection | null,
});

const NOTHING_ON_PAGES = { comment: null, content: null, field: null, textBlock: null };
type Kind = keyof typeof NOTHING_ON_PAGES;
type Selection = ReturnType<typeof selection.load>;

/** One thing on the pages is selected at a time, so that Delete removes what the user has clicked last. */
export const selectOnPage = <Chosen extends Kind>(app: AppWindow, kind: Chosen, chosen: Selection[Chosen]) =>
  app.set(selection, { ...(chosen && NOTHING_ON_PAGES), [kind]: chosen });

/** For the layer of the page's own objects, which keeps its selection to itself. */
export const DESELECTION_EVENT = 'ostrel:objet-deselection';

export function deselectEverything(app: AppWindow) {
  app.set(selection, { ...NOTHING_ON_PAGES, pages: new Set() });
  getSelection()?.removeAllRanges();
  dispatchEvent(new Event(DESELECTION_EVENT));
}
