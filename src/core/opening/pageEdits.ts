// Changes of the lists that one page carries. Those of redaction zones are in `redaction/zones`.
import { compact, unlessEmpty } from '../../shared/compact';
import type { Annotation } from '../comments/annotation';
import { recordHistory } from '../comments/recordHistory';
import { changePage, type Pages } from '../document/pageList';
import type { PageActions, PageRef, TakenLink } from '../document/pageRef';
import { withFields, withoutFields } from '../forms/fields/changeFields';
import type { FormField } from '../forms/fields/formField';
import { centerOf, inflate, isInRect, moveRect, type Point, type Rect } from '../geometry/geometry';
import type { NewLink } from '../links/newLink';
import { isChanged, type ObjectEdit } from '../pageObjects/objectEdit';

type ListKey = 'annotations' | 'objects' | 'fields' | 'textEdits' | 'objectEdits' | 'newLinks';
type Item<Key extends ListKey> = PageRef[Key][number];
type List = readonly { id: string }[];

const appended = (list: List, item: List[number]) => [...list, item];
const without = (list: List, id: string) => list.filter(item => item.id !== id);
const replaced = (list: List, item: List[number]) => list.map(old => (old.id === item.id ? item : old));
const upserted = (list: List, item: List[number]) =>
  (list.some(old => old.id === item.id) ? replaced : appended)(list, item);

const putting =
  <Key extends ListKey>(key: Key, put: typeof appended) =>
  (pages: Pages, pageId: string, item: Item<Key>) =>
    changePage(pages, pageId, page => ({ [key]: put(page[key], item) }));

const removing = (key: ListKey) => (pages: Pages, pageId: string, id: string) =>
  changePage(pages, pageId, page => ({ [key]: without(page[key], id) }));

export const addAnnotation = putting('annotations', appended);
export const removeAnnotation = removing('annotations');

/** With an author, even an empty one, the change enters the comment's history. */
export function replaceAnnotation(pages: Pages, pageId: string, comment: Annotation, author?: string) {
  const modified = new Date().toISOString();
  const replace = (old: Annotation) => ({
    ...(author === undefined ? comment : recordHistory(old, comment, author, modified)),
    modified,
  });
  return changePage(pages, pageId, page => ({
    annotations: page.annotations.map(old => (old.id === comment.id ? replace(old) : old)),
  }));
}

export const addObject = putting('objects', appended);
export const replaceObject = putting('objects', replaced);
export const removeObject = removing('objects');

export const addField = putting('fields', appended);
/** One place of a field, which joins the page or takes the place of what it was. */
export const upsertField = (pages: Pages, pageId: string, field: FormField) =>
  withFields(pages, new Map([[pageId, [field]]]));
export const removeField = (pages: Pages, pageId: string, id: string) =>
  withoutFields(
    pages,
    new Map(pages.map(page => [page.id, page.fields.filter(field => page.id === pageId && field.id === id)])),
  );

export const setTextEdit = putting('textEdits', upserted);
export const removeTextEdit = removing('textEdits');

/** The latest edit is applied last: that decides which object ends up in front. */
export const setObjectEdit = putting('objectEdits', (list, edit) => appended(without(list, edit.id), edit));

/** Several at once, the last on top. Those that change nothing are removed. */
export const setObjectEdits = (pages: Pages, pageId: string, edits: readonly ObjectEdit[]) =>
  changePage(pages, pageId, ({ objectEdits }) => {
    const ids = new Set(edits.map(({ id }) => id));
    return { objectEdits: [...objectEdits.filter(({ id }) => !ids.has(id)), ...edits.filter(isChanged)] };
  });

export const setObjectGroups = (pages: Pages, pageId: string, groups: readonly (readonly string[])[]) =>
  changePage(pages, pageId, () => ({
    objectGroups: unlessEmpty(groups.filter(group => group.length >= 2).map(group => [...group])),
  }));

/**
 * In place of all that the page has. Of the links of its file, `read`, those that are among them unchanged stay in the
 * file; the others are taken over, or go.
 */
export const setNewLinks = (
  pages: Pages,
  pageId: string,
  links: readonly NewLink[],
  read: readonly (TakenLink & { link: NewLink })[] = [],
) =>
  changePage(pages, pageId, ({ takenLinks = [] }) => {
    const taken = new Set(takenLinks.map(link => link.index));
    const present = new Set(links);
    const ofFile = new Map(read.flatMap(link => (taken.has(link.index) ? [] : [[link.link.id, link]])));
    const leaving = [...ofFile.values()].filter(({ link }) => !present.has(link));
    const own = links.flatMap(link => {
      const original = ofFile.get(link.id);
      if (original?.link === link) return [];
      return original ? { ...link, origin: { index: original.index, read: original.link } } : link;
    });
    const all = [...takenLinks, ...leaving.map(({ index, annotationId }) => ({ index, annotationId }))];
    return { newLinks: own, ...(all.length && { takenLinks: all }) };
  });

/** At the build, the editable link takes the place of the file's. */
export const takeLink = (pages: Pages, pageId: string, { index, annotationId }: TakenLink, link: NewLink) =>
  changePage(pages, pageId, ({ takenLinks = [], newLinks }) => {
    if (takenLinks.some(taken => taken.index === index)) return undefined;
    return {
      takenLinks: [...takenLinks, { index, annotationId }],
      newLinks: [...newLinks, { ...link, origin: { index, read: link } }],
    };
  });

export const setPageActions = (pages: Pages, pageId: string, { open, close }: PageActions) =>
  changePage(pages, pageId, () => ({ pageActions: (open ?? close) && compact({ open, close }) }));

/** A text of the page has moved: words marked there go with it, and so do new links. Those of the file follow in the build. */
export function moveWithText(pages: Pages, pageId: string, text: Rect, by: Point): Pages {
  if (!by[0] && !by[1]) return pages;
  const moved = (rect: Rect) => (isInRect(centerOf(rect), text) ? moveRect(rect, by) : rect);
  const movedLink = ({ origin, ...link }: NewLink): NewLink => ({
    ...link,
    rect: moveRect(link.rect, by),
    // That is no new place for a link of the file: the build knows better where its words go.
    ...(origin && { origin: { ...origin, read: { ...origin.read, rect: moveRect(origin.read.rect, by) } } }),
  });
  // Proposed words stand where a line ends, too.
  const around = inflate(text, 2);
  function movedComment(comment: Annotation): Annotation {
    if (comment.kind === 'caret' && isInRect(comment.at, around))
      return { ...comment, at: [comment.at[0] + by[0], comment.at[1] + by[1]] };
    const isMarked = 'quads' in comment && comment.quads.some(quad => moved(quad) !== quad);
    return isMarked ? { ...comment, quads: comment.quads.map(moved) } : comment;
  }
  return changePage(pages, pageId, ({ annotations, newLinks }) => ({
    annotations: annotations.map(movedComment),
    newLinks: newLinks.map(link => (moved(link.rect) === link.rect ? link : movedLink(link))),
  }));
}
