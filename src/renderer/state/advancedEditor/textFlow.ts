import type { TableBox } from '../../../core/advancedEditor/additions/advancedExtras';
import type { PageGeom } from '../../../core/advancedEditor/layout/boxObjects';
import type { OnPage } from '../../../core/advancedEditor/layout/carryAlong';
import type { Contents } from '../../../core/advancedEditor/layout/contentsNumbers';
import type { PageNotes } from '../../../core/advancedEditor/layout/footnotes';
import type { LeavingPictures, LinesOf } from '../../../core/advancedEditor/layout/leavings';
import type { PageFlow } from '../../../core/advancedEditor/layout/pageFlow';
import type { NumberInText, PageNumber } from '../../../core/advancedEditor/layout/pageNumbers';
import type { FirstHeading } from '../../../core/advancedEditor/layout/repeatedHeading';
import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';

/** Where the paragraphs of a page stand, as far as that has been worked out. */
export interface FlowedPage {
  flow: PageFlow;
  onPage: OnPage;
  /** Of the paragraphs that leave it. */
  lines: LinesOf;
  /** Those that leave it. */
  pictures: LeavingPictures;
  /** Its footnotes, where some come or leave, and how many of them stay. */
  notes?: { own: PageNotes; staying: number };
}

/** A table that can be changed, where the next page has the rest of it. */
export interface GoingRows {
  /** The id of the table. */
  table: string;
  staying: TableBox;
  /** The rows that no longer fit, where they would stand on their own page. */
  going: TableBox;
}

/** A page that also takes what no longer fits on the one before. */
export interface ArrivalPage extends FlowedPage {
  /** The page before. */
  from: string;
  /** Between which heights that text stands, and by how much the page's own makes room for it. */
  room: readonly [top: number, bottom: number];
  arriving: number;
  /** How far to the right that text goes: from the last column of its page to the first one here. */
  aside: number;
  /** The same at its foot, for footnotes. */
  notesHeight: number;
  /** Where a paragraph runs on: its part there, and the words that now begin it. */
  begins?: { block: TextBlock; words: string } | undefined;
  /** The page began with a heading. */
  isBeforeHeading?: true | undefined;
  /** These are what comes. */
  rows?: GoingRows | undefined;
  /** Of rows that come to stand further down than other text that comes. */
  rowsHeight: number;
  /** Rows come between the first ones of this table and its others: so many, and so high. */
  opened?: { table: string; rows: number; by: number } | undefined;
  /** Of what comes, this isn't put there: the page has it above the rows of the same table. */
  heading?: FirstHeading | undefined;
}

/** An empty page with the header and footer of its neighbours, for what no longer fits. */
export interface Sheet {
  page: PageRef;
  geom: PageGeom;
  /** Between which heights its text stands. */
  room: readonly [top: number, bottom: number];
  /** It begins with that of a table, whose rows follow. */
  hasHeading?: true;
  /** How far from its left the columns of its text begin, if it has several. */
  columns: readonly number[];
  /** What is printed on it. */
  blocks: readonly TextBlock[];
  /** The page from which it has that. */
  model: Pick<PageRef, 'sourceId' | 'pageIndex'>;
  /** Zones of that page from which it has nothing. */
  inside: readonly Rect[];
  /** What stands in the place of each of its blocks, by their keys, on the page whose text it takes, or else on its model. */
  origins?: ReadonlyMap<string, { page: Sheet['model']; block: TextBlock }>;
  /** Numbers that count pages over which one text runs, by the keys of their blocks: « Dossier n° 3 ». */
  counting?: ReadonlyMap<string, NumberInText>;
}

/** The printed tables of contents of the document as it was when the editor was opened. */
export interface PrintedContents {
  contents: Contents;
  /** What is printed on the pages of then and now: see `printedOn`. */
  blocks: ReadonlyMap<string, readonly TextBlock[]>;
  /** The numbers that are printed on the pages, by their ids. */
  numbers: ReadonlyMap<string, PageNumber>;
}

export interface FlowFollower {
  /** Settles once all is worked out; nothing when it is already. Fails where that can't be done. */
  settle(): Promise<void> | undefined;
  stop(): void;
}

export const textFlow = defineSlice({
  follower: null as FlowFollower | null,
  /** What is on its way: until it has come, the editor can't end. */
  coming: null as Promise<unknown> | null,
  /** Texts that were pasted, and the footnotes to which they refer, if these could be read: they may not have come along. */
  pastedNotes: [] as readonly { pageId: string; key: string; text: string; bodies?: readonly string[] }[],
  /** By page id: those on which something has been changed since the advanced editor was opened. */
  pages: new Map() as ReadonlyMap<string, FlowedPage>,
  /** By page id: those that take over text of the page before, once that is written. */
  arrivals: new Map() as ReadonlyMap<string, ArrivalPage>,
  /** By the id of the page whose text goes on there. */
  sheets: new Map() as ReadonlyMap<string, Sheet>,
  /** The printed numbers that count on where a page comes between: by page id. */
  numbers: new Map() as ReadonlyMap<string, PageNumber>,
  /** Where pages have come or gone, or text goes to other pages. */
  contents: null as PrintedContents | null,
  /** Pages were added for rows of a table among others whose numbers have stayed. */
  areRowsUncounted: false,
});

/** Of the paragraphs, which go to further pages at the end. Their footnotes don't count. */
export const leavingCount = derive(
  ({ get }) => [get(textFlow).pages],
  pages =>
    [...pages.values()].reduce((count, { flow }) => count + flow.leaving.filter(({ notes }) => !notes).length, 0),
);

/** Among them are some with reasons on what was redacted: on another page, a black box is made of letters. */
export const losesReasons = derive(
  ({ get }) => [get(textFlow).pages],
  pages => [...pages.values()].some(({ flow }) => flow.leaving.some(({ block }) => block.hasReasons)),
);

/** The editor doesn't end before it is done. */
export function holdEditor(app: AppWindow, work: Promise<unknown>) {
  const before = app.get(textFlow).coming;
  const coming = Promise.all([before, work]).finally(() => {
    if (app.get(textFlow).coming === coming) app.set(textFlow, { coming: null });
  });
  app.set(textFlow, { coming });
}
