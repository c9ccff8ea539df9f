// What the layers of a page know of the window: each kind gets its own narrow object, `useSlice(editUi)`, which stays
// the same until something in it changes. A feature that adds its operations moves its object to its own file.

import type { PageRef } from '../../core/document/pageRef';
import { boundsOf, type Rect, rectCorners } from '../../core/geometry/geometry';
import { provided } from '../window/feature';
import { derive } from '../window/slices';
import { baseName, documentState } from './document/document';
import { linksUi } from './links';
import { applying, type MarkedRects, markStroke, markText, markZone, unmarkZone } from './redaction/redaction';
import { searchFor } from './search/search';
import { type ContentSelection, selection, selectOnPage } from './selection';
import { type Tool, toolSettings, toolUsed } from './tools';

export interface Selecting<Selected> {
  selected: Selected | null;
  select(selected: Selected | null): void;
}

/** For redaction zones, and the layers of links and selected text. */
export interface EditUi extends Selecting<ContentSelection> {
  tool: Tool;
  /** As headers and watermarks show it. */
  title: string;
  toolUsed(): void;

  // What can be redacted, once that feature brings it.
  addRedaction?(page: PageRef, rect: Rect): void;
  /** Where it is too flat to be a zone. */
  redactStroke?(page: PageRef, stroke: Rect): void;
  removeRedaction?(pageId: string, index: number): void;
  /** At once, after a question. Null means every zone and every mark of the document. */
  applyRedaction?(pageId: string, index: number | null): void;
  /** Does so with a redaction mark of another program. */
  applyForeignRedaction?(pageId: string, index: number | null): void;

  // What can be done with selected text. Each is offered once its feature brings it.
  /** On each page where the screen shows it. */
  addRedactions?(marks: readonly MarkedRects[]): void;
  linkSelection?(page: PageRef, rects: readonly Rect[]): void;
  bookmarkSelection?(): void;
  searchText?(text: string): void;
}

export const editUi = derive(
  app => [
    app,
    app.get(toolSettings).tool,
    app.get(documentState).extras.info.title || app.get(baseName),
    app.get(selection).content,
    app.get(provided),
    app.get(applying).apply,
  ],
  (app, tool, title, selected, { commands, dialogs }, apply): EditUi => ({
    tool,
    title,
    selected,
    select: content => selectOnPage(app, 'content', content),
    toolUsed: () => toolUsed(app),
    ...(apply && {
      addRedaction: (page, rect) => markZone(app, page, rect),
      redactStroke: (page, stroke) => void markStroke(app, page, stroke),
      addRedactions: marks => markText(app, marks),
      removeRedaction: (pageId, index) => unmarkZone(app, pageId, index),
      applyRedaction: (pageId, zone) => apply(app, zone === null ? undefined : { pageId, zone }),
      applyForeignRedaction: (pageId, mark) => apply(app, mark === null ? undefined : { pageId, mark }),
    }),
    ...(dialogs.linkTarget && {
      linkSelection: (page, rects) =>
        app.set(linksUi, { dialog: { pageId: page.id, rect: boundsOf(rects.flatMap(rectCorners)), onText: true } }),
    }),
    ...(commands.bookmarkFromSelection && { bookmarkSelection: () => app.command('bookmarkFromSelection') }),
    ...(commands.find && { searchText: text => searchFor(app, text) }),
  }),
);
