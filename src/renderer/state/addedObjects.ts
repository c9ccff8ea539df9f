// What the editor has put on the pages: texts, pictures and shapes.

import type { NewFile } from '../../bridge/files';
import type { AddedObject, AddedText } from '../../core/addedObjects/addedObject';
import type { SpanStyle } from '../../core/addedObjects/typeLetters';
import type { Pages } from '../../core/document/pageList';
import { addObject, removeObject, replaceObject } from '../../core/opening/pageEdits';
import type { TurnedPage } from '../../core/placed/placeOnSheet';
import type { AppWindow } from '../window/appWindow';
import { defineSlice, derive } from '../window/slices';
import { documentState } from './document/document';
import { selection, selectPlaced } from './selection';
import { showsSelected, toolSettings, toolUsed } from './tools';
import type { Span, TypedHistory } from './typing/typedHistory';
import type { Typing } from './typing/typing';

/** An added text while it is being typed. */
export interface TypedObject extends TypedHistory<{ object: AddedText; selected: Span }, SpanStyle> {
  /**
   * Stays the same object until the text is saved. `before` is the text as the document has it; absent for a new one.
   */
  opened: { pageId: string; before?: AddedText };
}

/** With the page that they lay on. */
export interface CopiedObjects {
  objects: readonly AddedObject[];
  from: TurnedPage;
}

export const objectsUi = defineSlice({
  /** The text that is being typed. Its field can't keep it: that goes when the page leaves the view. */
  typed: null as TypedObject | null,
  /** What was cut, copied or pasted last in this tab, unless something else was copied after it. */
  clipboard: null as CopiedObjects | null,
  /** The picture that the tool "clipArt" places. */
  clipArt: null as NewFile | null,
});

/** With their page, in the order in which they were chosen. */
export const selectedObjects = derive(
  ({ get }) => [get(documentState).pages, get(selection).objects],
  (pages, selected) => {
    const page = pages.find(({ id }) => id === selected?.pageId);
    if (!page || !selected) return null;
    const present = new Map(page.objects.map(object => [object.id, object]));
    return { page, objects: selected.ids.flatMap(id => present.get(id) ?? []) };
  },
);

export const selectObjects = (app: AppWindow, pageId: string, ids: readonly string[]) =>
  selectPlaced(app, 'objects', pageId, ids);

/** The pages with the typed text; the very same list when nothing is new. */
function withTyped(pages: Pages, { pageId, before }: TypedObject['opened'], object: AddedText): Pages {
  if (object === before) return pages;
  const page = pages.find(({ id }) => id === pageId);
  if (!page) return pages;
  const isThere = page.objects.some(({ id }) => id === object.id);
  if (!object.text.trim()) return isThere ? removeObject(pages, pageId, object.id) : pages;
  return (isThere ? replaceObject : addObject)(pages, pageId, object);
}

export const objectTyping: Typing = {
  pages: derive(
    ({ get }) => {
      const { typed } = get(objectsUi);
      return [typed?.opened, typed?.history.present.object];
    },
    (opened, object) => pages => (opened && object ? withTyped(pages, opened, object) : pages),
  ),
  drop: app => app.set(objectsUi, { typed: null }),
  finish(app) {
    const { typed } = app.get(objectsUi);
    if (!typed) return;
    app.set(objectsUi, { typed: null });
    const { pages } = app.get(documentState);
    const { opened, history } = typed;
    const { object } = history.present;
    if (withTyped(pages, opened, object) === pages) return;
    app.doc.update(pages => withTyped(pages, opened, object));
    if (opened.before || !object.text.trim()) return;
    // The user may have another tool in hand by now.
    if (app.get(toolSettings).tool === 'addText') toolUsed(app);
    if (showsSelected(app, 'objects')) selectObjects(app, opened.pageId, [object.id]);
  },
  send(app) {
    const { typed } = app.get(objectsUi);
    if (!typed) return;
    const { pageId, before } = typed.opened;
    const { object } = typed.history.present;
    if (!before && !object.text.trim()) return;
    objectTyping.finish?.(app);
    // Once a page is redacted, its texts can no longer be edited.
    const isRedacted = app.get(documentState).pages.some(({ id, redactions }) => id === pageId && redactions.length);
    if (!isRedacted) app.set(objectsUi, { typed: { ...typed, opened: { pageId, before: object } } });
  },
};
