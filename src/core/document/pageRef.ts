import type { AddedObject } from '../addedObjects/addedObject';
import type { TakenLayer } from '../addedObjects/takenLayer';
import type { Annotation } from '../comments/annotation';
import type { TakenComment } from '../comments/takenComment';
import type { FormAction } from '../forms/actions/formAction';
import type { FormField } from '../forms/fields/formField';
import type { CropMargins } from '../geometry/crop';
import type { Point, Rect } from '../geometry/geometry';
import type { PageSize } from '../geometry/pageSize';
import type { NewLink } from '../links/newLink';
import type { ObjectEdit } from '../pageObjects/objectEdit';
import type { ForeignRedaction, RedactionLook, RedactionNote } from '../redaction/zones';
import type { TextEdit } from '../text/edits/textEdit';
import type { OcrWord } from '../text/ocrWord';

/**
 * A page of the document: it names a page of an opened file, and holds what the user has done to it. A record is never
 * changed, and an optional list that is empty is absent.
 */
export interface PageRef {
  id: string;
  sourceId: string;
  /** In its source, from 0. */
  pageIndex: number;
  /** The pages whose place this one took, the earliest first: what led to them leads to it. */
  replaces?: readonly FormerPage[];
  /** What participants of a shared review call it: see `createPageNamer`. */
  reviewName?: string;
  /** The last change that a live review has made of it: see `LivePage`. */
  reviewStamp?: string;
  /** Clockwise, added to the page's own: 0, 90, 180 or 270. */
  rotation: number;
  /** Where more or less of the page is shown than its file says. */
  size?: PageSize;
  /** Of what is shown; it stays in sight, greyed, until the document is saved. */
  crop?: CropMargins;

  /** In drawing order. */
  annotations: readonly Annotation[];
  /** The file's annotations for which comments stand. Absent until the page's comments have been read. */
  takenComments?: readonly TakenComment[];
  objects: readonly AddedObject[];
  /** What the file has of them. Absent until it was read: till then, and where it can't be, the page shows it itself. */
  takenLayer?: TakenLayer;
  /** The page shows headers or watermarks of its file that are content like any other: see `isLeftAlone`. */
  ownDecorations?: true;
  fields: readonly FormField[];
  /** Also words that are too unsure to be text: ask `wordsLeft`. A page without any text has none. */
  ocrWords: readonly OcrWord[];
  /** The invisible text of the file goes: the page was read again. */
  hiddenTextGone?: true;
  newLinks: readonly NewLink[];
  /** The links of the file that became `newLinks`, those that the editor itself once wrote included. */
  takenLinks?: readonly TakenLink[];
  pageActions?: PageActions;

  textEdits: readonly TextEdit[];
  objectEdits: readonly ObjectEdit[];
  /** Keys of the page's own objects that move together, at least two in each group. */
  objectGroups?: readonly (readonly string[])[];
  /** Where the page's own rules and fills are erased, in the places that they have in its file. */
  erasedZones?: readonly Rect[];
  /** The same for those that have moved with the text around them. */
  movedRules?: readonly MovedRules[];

  /** The next four lists go with it index for index. */
  redactions: readonly Rect[];
  redactionTexts?: readonly string[];
  redactionNotes?: readonly RedactionNote[];
  redactionLooks?: readonly RedactionLook[];
  /** Zones that take comments alone: see `withContentZones`. */
  redactionComments?: readonly boolean[];
  /** Another program's marks, until they are adopted. */
  foreignRedactions?: readonly ForeignRedaction[];

  /** Of each figure, in their order; empty for none. */
  altTexts?: readonly string[];
}

/** All that is drawn in this zone. */
export interface MovedRules extends MovedPart {
  /** So much of that took it to another column. */
  aside?: Point;
  /** Corners that lie in one of these go that much farther: rows of a table grow and shrink. */
  parts?: readonly MovedPart[];
}

export interface MovedPart {
  zone: Rect;
  by: Point;
}

/** What is remembered of a page that was replaced. */
export type FormerPage = Pick<PageRef, 'id' | 'sourceId' | 'pageIndex'>;

export interface TakenLink {
  /** Its rank in the source page's /Annots. */
  index: number;
  /** Its `objectId`, by which the viewer hides it. */
  annotationId: string;
}

/** What a reader does when the page opens and closes. One that is absent stays as the file has it, "none" removes it. */
export interface PageActions {
  open?: FormAction;
  close?: FormAction;
}

let lastPageNumber = 0;

/** Unique within the process; never stored in files. */
export const newPageId = () => `p${++lastPageNumber}`;

/** The id of a page of a file that is being read and has no records yet. */
export const placeholderId = (pageIndex: number) => `#${pageIndex}`;
export const placeholderIndex = (pageId: string) => Number(/^#(\d+)$/.exec(pageId)?.[1] ?? -1);

export const pagesFromSource = (sourceId: string, pageCount: number): PageRef[] =>
  Array.from({ length: pageCount }, (_, pageIndex) => ({
    id: newPageId(),
    sourceId,
    pageIndex,
    rotation: 0,
    annotations: [],
    objects: [],
    fields: [],
    ocrWords: [],
    newLinks: [],
    textEdits: [],
    objectEdits: [],
    redactions: [],
  }));

/** Names the page of a file for which a record stands. */
export const placeOf = ({ sourceId, pageIndex }: Pick<PageRef, 'sourceId' | 'pageIndex'>) => `${pageIndex} ${sourceId}`;

/** All pages for which a record stands, that which it shows being the last. */
const standsFor = (page: PageRef): readonly FormerPage[] => [...(page.replaces ?? []), page];

/** Finds the page that stands for a page of a file: of several, the first. */
export function firstPlaces(pages: readonly PageRef[]) {
  const ids = new Map<string, string>();
  for (const page of pages) {
    for (const place of standsFor(page).map(placeOf)) if (!ids.has(place)) ids.set(place, page.id);
  }
  return (sourceId: string, pageIndex: number) => ids.get(placeOf({ sourceId, pageIndex }));
}

/**
 * The files that make the document, in the order of their first page. Its own, the first that was `opened`, is among them
 * even when all its pages were replaced.
 */
export function sourceIdsOf(pages: readonly PageRef[], opened: Iterable<string>): string[] {
  const shown = new Set(pages.map(page => page.sourceId));
  const ledTo = new Set(pages.flatMap(standsFor).map(page => page.sourceId));
  const own = [...opened].find(id => ledTo.has(id));
  return [...ledTo].filter(id => shown.has(id) || id === own);
}
