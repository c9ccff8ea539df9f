// Pages that are added for text: they have the header and footer of their neighbours, and their numbers count on.
import type { AddedText } from '../../../../core/addedObjects/addedObject';
import { isAddedFor } from '../../../../core/advancedEditor/layout/arrivedTexts';
import { isContinued } from '../../../../core/advancedEditor/layout/continuation';
import { plain } from '../../../../core/advancedEditor/layout/feet';
import { columnsOfPage, jointOf } from '../../../../core/advancedEditor/layout/pageJoint';
import {
  type NumberedPage,
  numbersIn,
  type PageNumber,
  printedNumbers,
  REACH,
} from '../../../../core/advancedEditor/layout/pageNumbers';
import { type Extents, extentsAt, rectAt } from '../../../../core/advancedEditor/layout/pushes';
import {
  type HeadingPlace,
  headingAtTop,
  repeatedHeading,
} from '../../../../core/advancedEditor/layout/repeatedHeading';
import type { PageRef } from '../../../../core/document/pageRef';
import { displaySize } from '../../../../core/geometry/pageSize';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { askReader } from '../../../pdf/editing/askReader';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { oncePerIndex } from '../../../pdf/opening/engine';
import { type DocumentSource, editableDoc, sizeIn } from '../../../pdf/opening/source';
import { textNow } from '../../../state/advancedEditor/listItems';
import type { Sheet } from '../../../state/advancedEditor/textFlow';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { type FramedPrint, framedPage, geomOf, neighboursOf, noteModel } from './printedPages';

const made = new WeakMap<DocumentSource, Map<string, Promise<Sheet>>>();

/** A page that was added before has its header and footer from another one. */
function ownPage(app: AppWindow, page: PageRef): PageRef {
  const { pages } = app.get(documentState);
  const isOwn = ({ objects, sourceId }: PageRef) => {
    const source = app.get(sourceLookup)(sourceId);
    return source && !isAddedFor(objects.filter(isContinued) as AddedText[], source);
  };
  return pages.slice(0, pages.findIndex(({ id }) => id === page.id) + 1).findLast(isOwn) ?? page;
}

/**
 * For what no longer fits on a page: rows of a table have its heading there again. The same page of a file has one, however often
 * it is asked for.
 */
export async function sheetFor(app: AppWindow, after: PageRef, isOfRows = false): Promise<Sheet> {
  const page = ownPage(app, after);
  const source = app.get(sourceLookup)(page.sourceId);
  if (!source) throw new Error(t('Le fichier de cette page manque.'));
  const known = made.get(source) ?? new Map<string, Promise<Sheet>>();
  made.set(source, known);
  // A first page often has more around its text than the others.
  const [next] = page.pageIndex === 0 ? neighboursOf(source, 0) : [];
  const model = next === undefined ? page : { ...page, pageIndex: next };
  const name = `${page.pageIndex}${isOfRows ? ' rows' : ''}`;
  const last = await known.get(name)?.catch(() => undefined);
  // What the last opening of the editor had no use for is there no more.
  if (last && app.doc.source(last.page.sourceId)) return last;
  const sheet = makeSheet(app, source, { of: page, model, isOfRows });
  known.set(name, sheet);
  return sheet;
}

/** In points. */
const [BELOW_TEXT, BELOW_HEAD] = [60, 6];

interface Model {
  /** After which the page comes, and from which it has its header and footer. */
  of: PageRef;
  model: PageRef;
  isOfRows: boolean;
}

const pageBefore = async (source: DocumentSource, page: PageRef) =>
  page.pageIndex ? framedPage(source, { ...page, pageIndex: page.pageIndex - 1 }) : undefined;

async function makeSheet(app: AppWindow, source: DocumentSource, { of, model, isOfRows }: Model): Promise<Sheet> {
  const printed = await framedPage(source, model);
  const size = sizeIn(source, model);
  if (!printed || !size) throw new Error(t('Le fichier de cette page manque.'));
  const [before, last] = isOfRows ? await Promise.all([pageBefore(source, model), framedPage(source, of)]) : [];
  const heading = before && last && headingAtTop(before, printed, last);
  const framed = heading ? withHeading(printed, heading) : printed;
  const bytes = await framePdf(source, model.pageIndex, printed, heading);
  const { pages } = await app.doc.load([{ name: t('Page blanche'), bytes }]);
  app.doc.keepAhead(pages);
  const [loaded] = pages as [PageRef];
  const page = compact({ ...loaded, rotation: model.rotation, size: model.size, crop: model.crop });
  const blank = app.doc.source(page.sourceId);
  noteModel(blank, { source, pageIndex: model.pageIndex });
  const blocks = blank ? await pageTextBlocks(blank, 0) : [];
  const { geom, frame } = framed;
  const { height } = displaySize(size, model.rotation);
  const own = of === model ? [] : await pageTextBlocks(source, of.pageIndex);
  const origins = new Map(
    blocks.flatMap(block => {
      const [origin] = [
        ...own.map(other => ({ page: of, block: other })),
        ...framed.blocks.map(other => ({ page: model, block: other })),
      ].filter(({ block: other }) => isAlike(other, block));
      return origin ? [[block.key, origin] as const] : [];
    }),
  );
  const counting = await countingOn(source, model, framed, blocks);
  const columns = columnsOfPage(framed);
  // Letters can all have their date at one place, below whom they are addressed to.
  const [low, high] = extentsAt(geom.view, geom.rotation).perp;
  const ends = blocks.flatMap(({ bbox }) => {
    const [foot] = extentsAt(bbox, geom.rotation).perp;
    return foot > (low + high) / 2 ? high - foot + BELOW_HEAD : [];
  });
  const top = heading?.rows ?? Math.max(frame.nextTop, ...ends);
  return {
    page,
    geom,
    room: [top, height - BELOW_TEXT],
    ...(heading && { hasHeading: true as const }),
    columns,
    blocks,
    model,
    inside: frame.inside,
    origins,
    counting,
  };
}

/** The rules between its columns end with it. */
function headingAlone({ view, rotation }: FramedPrint['geom'], { top: from, end }: HeadingPlace) {
  const { along, perp } = extentsAt(view, rotation);
  const [low, high] = [perp[1] - end, perp[1] - from];
  const area = (perp: Extents['perp']) => rectAt({ along, perp }, rotation);
  return {
    without: [area([perp[0], low]), area([high, perp[1]])],
    moved: { area: area([low, high]), by: [0, 0] as const },
  };
}

/** Its frame has the heading, too. */
function withHeading(page: FramedPrint, { top: from, end }: HeadingPlace): FramedPrint {
  const { frame, geom } = page;
  const top = extentsAt(geom.view, geom.rotation).perp[1];
  const inside = frame.inside.flatMap(rect => {
    const { along, perp } = extentsAt(rect, geom.rotation);
    const parts = [
      [perp[0], Math.min(perp[1], top - end)],
      [Math.max(perp[0], top - from), perp[1]],
    ] as const;
    return parts.flatMap(perp => (perp[1] > perp[0] ? [rectAt({ along, perp }, geom.rotation)] : []));
  });
  return { ...page, frame: { ...frame, inside } };
}

/** Text that runs on from page to page tells that a number in their header names nothing in it, and counts the pages. */
async function countingOn(source: DocumentSource, page: PageRef, framed: FramedPrint, blocks: readonly TextBlock[]) {
  const before = await pageBefore(source, page);
  const runsOn =
    before &&
    (repeatedHeading(before, framed) || jointOf(before, framed, { start: await printedTexts(source, 0) })?.parted);
  return new Map(
    (runsOn ? blocks : []).flatMap(block => {
      const last = numbersIn(before?.blocks.find(other => isAlike(other, block))?.flowText ?? '');
      const changed = numbersIn(block.flowText).filter(({ value }, at) => value !== last[at]?.value);
      const [number] = changed;
      const counts = changed.length === 1 && last.some(({ value }) => value + 1 === number?.value);
      return number && !number.total && counts ? [[block.key, number] as const] : [];
    }),
  );
}

/** In points. */
const SAME_PLACE = 3;

/** Headers can differ in their numbers alone: some name what their page is about. */
const isAlike = (a: TextBlock, b: TextBlock) =>
  plain(a.flowText) === plain(b.flowText) && Math.abs(a.bbox[1] - b.bbox[1]) < SAME_PLACE;

/** A page that can't be taken apart is followed by one without anything on it. */
async function framePdf(
  source: DocumentSource,
  pageIndex: number,
  { frame, geom }: FramedPrint,
  heading: HeadingPlace | undefined,
) {
  if (heading || frame.texts.size || frame.drawings.size) {
    const { partsOfPage } = await import('../../../../core/advancedEditor/layout/partsOfPage');
    const edits = { textEdits: [], objectEdits: [] };
    const parts = [{ without: frame.inside }, ...(heading ? [headingAlone(geom, heading)] : [])];
    const bytes = await partsOfPage(await editableDoc(source), pageIndex, edits, parts).catch(() => undefined);
    if (bytes) return bytes;
  }
  const { createBlankPages } = await import('../../../../core/pages/createBlankPdf');
  const size = source.sizes[pageIndex];
  return createBlankPages([size ?? { view: geom.view, rotate: 0, width: 0, height: 0 }]);
}

/** Only read: nobody is about to change them. */
export const printedTexts = oncePerIndex((source: DocumentSource, pageIndex: number) =>
  askReader(source, pageIndex, (ask, page) => ask('blocks', page)).catch((): readonly TextBlock[] => []),
);

/** What may number a page. */
export async function numberedPage(app: AppWindow, page: PageRef): Promise<NumberedPage | undefined> {
  const source = app.get(sourceLookup)(page.sourceId);
  const size = sizeIn(source, page);
  if (!source || !size) return undefined;
  const blocks = await printedTexts(source, page.pageIndex);
  return { blocks, geom: geomOf(size, page), textOf: block => textNow(page, block) };
}

/** All pages would have to be read for them. */
export const MOST_PAGES = 100;

/** The printed numbers of the document's pages, where they are certain: by page id. */
export async function numbersFor(app: AppWindow, after: readonly string[]): Promise<ReadonlyMap<string, PageNumber>> {
  const { pages } = app.get(documentState);
  const read = (page: PageRef) => numberedPage(app, page);
  if (pages.length > MOST_PAGES) return new Map();
  // Most often, the pages next to the new ones tell that there are none.
  const areNumbered = async (id: string) => {
    const at = pages.findIndex(page => page.id === id);
    const from = Math.max(0, at - REACH);
    const near = await Promise.all(pages.slice(from, at + REACH + 1).map(read));
    return printedNumbers(near, { from, count: pages.length }).some(Boolean);
  };
  if (!(await Promise.all(after.map(areNumbered))).some(Boolean)) return new Map();
  const numbers = printedNumbers(await Promise.all(pages.map(read)));
  return new Map(numbers.flatMap((number, at) => (number ? [[pages[at]?.id ?? '', number] as const] : [])));
}
