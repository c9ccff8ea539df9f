// Where the text goes that no longer fits on its page: to the top of the next one where that runs on, else to a new one.
import type { TableBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { arrivedObjects, arrivedText, isAddedFor } from '../../../../core/advancedEditor/layout/arrivedTexts';
import { hasLeaving } from '../../../../core/advancedEditor/layout/boxMoves';
import { SAME_HEIGHT } from '../../../../core/advancedEditor/layout/columns';
import {
  continueTexts,
  heightOfNotes,
  isContinued,
  isContinuedNote,
  isLeavingNote,
  notesOf,
} from '../../../../core/advancedEditor/layout/continuation';
import { takeLeavings, withoutLastWords } from '../../../../core/advancedEditor/layout/leavings';
import type { LeavingParagraph } from '../../../../core/advancedEditor/layout/pageFlow';
import {
  beginsNextPart,
  carriesTotals,
  columnsFor,
  columnsOfPage,
  type FramedPage,
  gapWithin,
  isAboutOther,
  type Joint,
  jointInTable,
  jointOf,
  usualGap,
} from '../../../../core/advancedEditor/layout/pageJoint';
import { rowsOfHeading } from '../../../../core/advancedEditor/layout/partedTable';
import { extentsAt } from '../../../../core/advancedEditor/layout/pushes';
import {
  headingAtTop,
  headingInFrame,
  type RepeatedHeading,
  repeatedHeading,
} from '../../../../core/advancedEditor/layout/repeatedHeading';
import { tablesOn } from '../../../../core/advancedEditor/layout/tablesInText';
import { textRows } from '../../../../core/advancedEditor/layout/textRows';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import type { PageRef } from '../../../../core/document/pageRef';
import { centerOf, isInRect, shareInside } from '../../../../core/geometry/geometry';
import { displaySize } from '../../../../core/geometry/pageSize';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { editBox } from '../../../pdf/editing/pageEditing';
import { type DocumentSource, sizeIn } from '../../../pdf/opening/source';
import { additions } from '../../../state/advancedEditor/editorUi';
import { type ArrivalPage, type FlowedPage, type Sheet, textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState, sourceLookup } from '../../../state/document/document';
import { textStyles } from '../../../state/typing/textStyles';
import type { AppWindow } from '../../../window/appWindow';
import { goingRows, type LongTable, longTablesOn } from '../tables/rowsOnward';
import { writtenBoxes } from './carryBoxes';
import { type ChangedPage, flowedPage } from './flowedPage';
import { leavingLook, loadLeavingFaces } from './leavingLook';
import { withLeavingBoxes } from './onwardPages';
import { framedPage, geomOf } from './printedPages';
import { push } from './push';
import { numbersFor, printedTexts, sheetFor } from './sheets';
import { withWords } from './withWords';

/** So many pages at most make room for each other. Where more would have to, a page is added before a heading among them. */
const MOST_PAGES = 24;
/** Of a page: more text than that has pages of its own. */
const MOST_ARRIVING = 0.5;

type Onward = Pick<ReturnType<typeof textFlow.load>, 'arrivals' | 'sheets' | 'numbers'>;

/** In points. */
const LEAST_HEADING = 6;

/** Nothing where all is as it was. */
export async function planOnward(
  app: AppWindow,
  flows: ReadonlyMap<string, FlowedPage>,
  changes: readonly ChangedPage[],
): Promise<Onward | undefined> {
  const known = app.get(textFlow);
  const arrivals = new Map<string, ArrivalPage>();
  const sheets = new Map<string, Sheet>();
  const byId = new Map(changes.map(change => [change.page.id, change]));
  for (const [index, page] of app.get(documentState).pages.entries()) {
    const flowed = flows.get(page.id);
    const start = flowed && withTable(app, { ...flowed, page: byId.get(page.id)?.page ?? page });
    if (!start || !goesOn(start) || arrivals.has(page.id)) continue;
    const { chain, ends } = await followChain(app, start, index, byId);
    for (const arrival of chain) arrivals.set(arrival.page.id, arrival);
    const { leaving } = (chain.at(-1) ?? start).flow;
    if (ends) sheets.set(ends.id, await sheetFor(app, ends, areRows(leaving)));
  }
  const numbers = sheets.size ? await numbersFor(app, [...sheets.keys()]) : known.numbers;
  const isSame =
    arrivals.size === known.arrivals.size &&
    sheets.size === known.sheets.size &&
    [...arrivals].every(([id, arrival]) => known.arrivals.get(id) === arrival) &&
    [...sheets].every(([id, sheet]) => known.sheets.get(id) === sheet) &&
    // The rows of a table may have got a page meanwhile.
    numbers.size === known.numbers.size &&
    [...numbers].every(([id, { value }]) => known.numbers.get(id)?.value === value);
  if (isSame) return undefined;
  return { arrivals, sheets, numbers };
}

/** Whether each of these texts stands in a row with others. */
const areRows = (texts: readonly LeavingParagraph[]) =>
  textRows(
    texts.map(({ x, top, width, height }) => ({ along: [x, x + width], perp: [-top - height, -top] }) as const),
  ).every(({ length }) => length > 1);

interface Link extends FlowedPage {
  page: PageRef;
  /** Only rows of this one leave the page. */
  table?: LongTable | undefined;
}

const goesOn = ({ table, flow }: Link) => !!table || hasLeaving(flow);

/** With the table that has no room there, where no text leaves the page. */
function withTable(app: AppWindow, link: Link): Link {
  const size = sizeIn(app.get(sourceLookup)(link.page.sourceId), link.page);
  if (!size || hasLeaving(link.flow)) return link;
  return { ...link, table: longTablesOn(app.get(additions).boxes, link.page, size, link).at(-1) };
}

/** The pages that make room, one after the other, and the one after which a page is added. */
async function followChain(app: AppWindow, start: Link, index: number, changes: ReadonlyMap<string, ChangedPage>) {
  const chain: (Link & ArrivalPage)[] = [];
  const { pages, beforeDraft } = app.get(documentState);
  // It may have been changed since those were listed.
  const changeOf = (page: PageRef): ChangedPage =>
    changes.get(page.id) ?? { page, before: beforeDraft?.pages.find(({ id }) => id === page.id), obstacles: [] };
  for (let last = start; goesOn(last); ) {
    const next = pages[index + chain.length + 1];
    const arrival = next && (await arrivalOn(app, last, changeOf(next)));
    // Such rows then get pages of their own.
    if (!arrival) return { chain, ends: last.table ? undefined : last.page };
    if (chain.length === MOST_PAGES) {
      const kept = chain.slice(
        0,
        Math.max(
          0,
          chain.findLastIndex(({ isBeforeHeading }) => isBeforeHeading),
        ),
      );
      const end = kept.at(-1) ?? start;
      return { chain: kept, ends: end.table ? undefined : end.page };
    }
    chain.push(arrival);
    last = withTable(app, arrival);
  }
  return { chain, ends: undefined };
}

/** So far back, the last heading of its kind is looked for. */
const MOST_BEFORE = 12;

/** The last one first. */
async function pagesBefore(source: DocumentSource, page: PageRef) {
  const count = Math.min(page.pageIndex, MOST_BEFORE);
  const before = Array.from({ length: count }, (_, at) => ({ ...page, pageIndex: page.pageIndex - 1 - at }));
  return (await Promise.all(before.map(page => framedPage(source, page)))).filter(page => page !== undefined);
}

/** How far from the top of a page the highest table begins that was added among its text: its file doesn't print that. */
function topOfTables(app: AppWindow, { page, before }: ChangedPage, { blocks, geom }: FramedPage) {
  const edits = before?.textEdits ?? page.textEdits;
  const made = app
    .get(additions)
    .boxes.flatMap(box => (box.page === page.id && box.kind === 'table' && box.stood ? [box.stood] : []));
  const tables = tablesOn(page.objects, blocks, { geom, before: { edits, boxes: new Map() } }).map(({ rect }) => rect);
  const [, top] = extentsAt(geom.view, geom.rotation).perp;
  return Math.min(...[...tables, ...made].map(rect => top - extentsAt(rect, geom.rotation).perp[1]));
}

/**
 * The table into which the heading with which a page began has been made, and how many of its rows are that still. Rows that
 * come could be hidden below anything else.
 */
function tableInPlace(
  app: AppWindow,
  page: PageRef,
  { blocks }: FramedPage,
  heading: Pick<RepeatedHeading, 'keys' | 'top' | 'end'>,
) {
  const texts = blocks.filter(({ key }) => heading.keys.has(key));
  const isErased = ({ bbox }: TextBlock) => page.erasedZones?.some(zone => shareInside(bbox, zone) > 0.9);
  if (!texts.some(isErased)) return undefined;
  const place = { ...heading, texts: texts.map(({ flowText }) => flowText) };
  const tables = app.get(additions).boxes.filter(box => box.kind === 'table' && box.page === page.id && !!box.stood);
  const [found] = (tables as TableBox[]).flatMap(table => {
    const rows = rowsOfHeading(table, place);
    return rows ? { table: table.id, rows } : [];
  });
  return found ?? { table: '', rows: 0 };
}

/** Whether a printed heading has neither moved nor got a line more: rows that come would lie on it. */
async function isUnmoved(
  app: AppWindow,
  page: PageRef,
  { geom }: FramedPage,
  heading: Pick<RepeatedHeading, 'keys' | 'end'>,
) {
  const { places = [] } = app.get(textFlow).pages.get(page.id)?.flow ?? {};
  if (places.some(({ block, by }) => heading.keys.has(block.key) && Math.hypot(...by) > 1)) return false;
  const source = app.get(sourceLookup)(page.sourceId);
  const corrected = page.textEdits.filter(
    ({ id, text, original }) => heading.keys.has(id) && text && text !== original,
  );
  const boxes = await Promise.all(corrected.map(edit => source && editBox(source, page.pageIndex, edit)));
  const end = extentsAt(geom.view, geom.rotation).perp[1] - heading.end;
  return boxes.every(box => !box || extentsAt(box, geom.rotation).perp[0] > end - SAME_HEIGHT);
}

/** Whether all that leaves a page below the heading of a table is drawn with that. Only such rows can leave without it. */
function hasRowsDrawn({ drawings }: FramedPage, leaving: readonly LeavingParagraph[], heading?: RepeatedHeading) {
  const texts = new Set(heading?.first.texts.map(({ key }) => key));
  const top = Math.min(...leaving.flatMap(text => (texts.has(text.block.key) ? text.top : [])));
  const below = leaving.filter(text => text.top > top - SAME_HEIGHT);
  return drawings.some(
    ({ rect, shapes }) => shapes && below.every(({ block }) => isInRect(centerOf(block.bbox), rect)),
  );
}

/** For what each arrival was worked out. */
const answered = new WeakMap<ArrivalPage, ChangedPage>();

/** The next page with room for what leaves the one before; nothing when that can't go there. */
async function arrivalOn(app: AppWindow, last: Link, change: ChangedPage): Promise<(Link & ArrivalPage) | undefined> {
  const { page, flow, lines: linesOf, pictures } = last;
  const next = change.page;
  const source = app.get(sourceLookup)(page.sourceId);
  const [size, nextSize] = [sizeIn(source, page), sizeIn(source, next)];
  const hasOnlyComers = next.objects.some(isContinued);
  if (!source || !size || !nextSize || (next.sourceId !== page.sourceId && !hasOnlyComers)) return undefined;
  const [geom, nextGeom] = [geomOf(size, page), geomOf(nextSize, next)];
  const [shown, nextShown] = [displaySize(size, page.rotation), displaySize(nextSize, next.rotation)];
  const isAlike =
    geom.rotation === nextGeom.rotation &&
    Math.abs(shown.width - nextShown.width) < 1 &&
    Math.abs(shown.height - nextShown.height) < 1;
  const isSection = app.get(additions).pages.some(({ id, section }) => id === next.id && section);
  if (!isAlike || isSection) return undefined;

  const nextSource = app.get(sourceLookup)(next.sourceId) ?? source;
  const [framed, nextFramed] = await Promise.all([framedPage(source, page), framedPage(nextSource, next)]);
  if (!framed || !nextFramed || carriesTotals(framed, nextFramed)) return undefined;
  const arrived = arrivedObjects(next, nextGeom).filter(object => !isContinuedNote(object));
  const comers = arrived.map(object => arrivedText(object, nextGeom));
  const columns = columnsOfPage(framed);
  const surroundings = { start: await printedTexts(source, 0), ends: flow.margins.bottom };
  const printed = repeatedHeading(framed, nextFramed);
  const converted = printed && tableInPlace(app, next, nextFramed, printed);
  const isThere = printed && (converted ? converted.rows > 0 : await isUnmoved(app, next, nextFramed, printed));
  const repeated = isThere ? printed : undefined;
  const joint: Joint | undefined = comers.length
    ? { gap: usualGap(framed), ...(columns[0] !== undefined && { column: columns[0] }) }
    : (jointOf(framed, nextFramed, surroundings) ??
      (beginsNextPart(nextFramed)
        ? jointOf(framed, nextFramed, { ...surroundings, earlier: await pagesBefore(source, page) })
        : undefined) ??
      (repeated ? jointInTable(framed, nextFramed) : undefined));
  if (!joint) return undefined;
  const isParted = comers.length > 0 || joint.parted || repeated;
  if (!isParted && isAboutOther(framed, nextFramed)) return undefined;
  const rows = last.table && goingRows(last.table, nextFramed);
  if (last.table && (!rows || !repeated || comers.length)) return undefined;
  const lookOf = leavingLook(app.get(textStyles).installed);
  const { leaving: leavingBoxes } = writtenBoxes(
    app.get(additions).boxes.filter(box => box.page === page.id),
    { flowOf: () => last, goesOn: () => true, rowsOf: id => (id === rows?.table ? rows : undefined) },
    () => geom,
  );
  const pushed = withLeavingBoxes(push(page, last), leavingBoxes, size);
  const boxes = leavingBoxes.map(({ id }) => id);
  const isCorrected = ({ key }: TextBlock) =>
    page.textEdits.some(({ id, text, original }) => id === key && text !== original);
  const isLeaving = ({ key }: TextBlock) => flow.leaving.some(({ block, staying }) => block.key === key && !staying);
  // What the user has written in it, or beside it, isn't on the next page.
  const isLeftOut = repeated?.first.texts.every(
    text =>
      isLeaving(text) &&
      !isCorrected(text) &&
      ![...page.annotations.map(annotationBounds), ...page.objects.map(({ rect }) => rect)].some(rect =>
        isInRect(centerOf(rect), text.bbox),
      ),
  );
  const leftOut = isLeftOut && !rows && hasRowsDrawn(framed, flow.leaving, repeated) ? repeated?.first : undefined;
  const leaving = { stood: page, geom, lookOf, linesOf, pictures, boxes, heading: leftOut };
  const { leavings } = takeLeavings(pushed, flow, leaving);
  const inColumn = joint.column !== undefined;
  const [toFirst = 0] = columnsFor(leavings.texts, columns);
  // It leaves another column than the last one.
  if (inColumn && !toFirst) return undefined;
  const aside = toFirst + (joint.column ?? 0) - (columns[0] ?? 0);
  // What has come before stands above the page's own text.
  const tops = comers.flatMap(({ lines }) => lines.map(line => line.top));
  // Rows come to stand below the heading of their table.
  const tables = leavings.tables.filter(({ isAlong }) => !isAlong);
  const [table, ...otherTables] = tables;
  const isTable =
    !!table && !otherTables.length && leavings.texts.every(text => text.table === table || text.table?.isAlong);
  // So do those of one without rules, or whose heading alone has a ground there.
  const isPlain = table ? isTable && !printed : !rows && (repeated || !printed);
  const found = isPlain && !leftOut && areRows(flow.leaving) ? headingAtTop(framed, nextFramed, framed) : undefined;
  const made = found && tableInPlace(app, next, nextFramed, found);
  const atTop = found && { keys: found.keys, end: table ? found.end : found.rows };
  const isFree = atTop && (made ? made.rows > 0 : await isUnmoved(app, next, nextFramed, atTop));
  const plain = isFree ? atTop : undefined;
  const heading = plain ?? (isTable || rows ? repeated : undefined);
  // Text comes to stand above that, and the rows that come with it below.
  const moving = heading ? undefined : (leftOut && repeated) || headingInFrame(nextFramed);
  // Rows that have come below it would be parted from it.
  if (moving && tops.length && Math.min(...tops) > moving.top + LEAST_HEADING) return undefined;
  const ownTop = Math.min(nextFramed.frame.top, moving?.top ?? Infinity, topOfTables(app, change, nextFramed));
  const top = heading?.end ?? Math.min(...tops, ...(isAddedFor(arrived, nextSource) ? [] : [ownTop]));
  const [above, below] = (!heading && !leftOut && joint.parted) || [];
  // Its words flow on with those that are there.
  const parted = flow.leaving.some(({ block }) => block.key === above?.key) ? withoutLastWords(leavings) : undefined;
  const begins = parted && below && { block: below, words: parted.words };
  const { texts } = begins && parted ? parted.others : leavings;
  const notes = notesOf(texts.flatMap(({ lines }) => lines));
  const placed = continueTexts(texts, [top, Infinity]).filter(({ of }) => !isLeavingNote(of));
  const lowest = Math.max(top, ...placed.flatMap(({ lines, down }) => lines.map(line => line.bottom + down)));
  const [lowestText] = texts.toSorted((a, b) => (b.lines.at(-1)?.top ?? 0) - (a.lines.at(-1)?.top ?? 0));
  const [first] = comers.toSorted((a, b) => (a.lines[0]?.top ?? 0) - (b.lines[0]?.top ?? 0));
  const going = leftOut && !heading ? tables.at(-1) : undefined;
  const tableTop = going && going.top - (leftOut?.height ?? 0) + (placed[0]?.down ?? 0);
  const textHeight =
    tableTop !== undefined
      ? tableTop - top
      : lowest > top
        ? lowest - top + ((plain && found?.gap) ?? gapWithin(lowestText, first, aside) ?? joint.gap)
        : 0;
  const arriving = rows ? rows.going.height : heading && table ? table.bottom - table.top : textHeight;
  const notesHeight = heightOfNotes(notes);
  const rowsHeight = going ? going.bottom - going.top : 0;
  if ((!arriving && !begins) || arriving + rowsHeight + notesHeight > MOST_ARRIVING * nextShown.height)
    return undefined;

  const by = heading ? arriving : rowsHeight;
  const opening = plain ? made : repeated && converted;
  const opened = opening && by ? { ...opening, by } : undefined;
  const known = app.get(textFlow).arrivals.get(next.id) as (Link & ArrivalPage) | undefined;
  const asked = known && answered.get(known);
  if (
    known?.page === next &&
    asked?.before === change.before &&
    asked?.obstacles.length === change.obstacles.length &&
    change.obstacles.every((box, at) => box === asked?.obstacles[at]) &&
    known.from === page.id &&
    known.rows === rows &&
    !known.heading === !leftOut &&
    Math.abs(known.rowsHeight - rowsHeight) < 0.01 &&
    Math.abs(known.arriving - arriving) < 0.01 &&
    Math.abs(known.notesHeight - notesHeight) < 0.01 &&
    known.begins?.words === begins?.words
  )
    return known;
  const header = new Set([...nextFramed.frame.texts, ...(heading?.keys ?? [])].filter(key => !moving?.keys.has(key)));
  const begun = begins ? withWords(next, begins) : next;
  const flowed = await flowedPage(
    app,
    { ...change, page: begun },
    {
      // A table that can be changed goes below all that comes as one, and is opened then.
      height: opened && !heading ? arriving + rowsHeight : arriving,
      ...{ top, inColumn, header, notes, moving: moving?.keys ?? new Set() },
      ...(going && repeated && !opened && { rows: { heading: repeated.keys, height: rowsHeight } }),
    },
  );
  if (!flowed || [...flowed.flow.boxes.values()].some(({ isStuck }) => isStuck)) return undefined;
  const ownNotes = flowed.notes?.own.notes.map(({ text }) => text) ?? [];
  await loadLeavingFaces(app, next, [...flowed.flow.leaving, ...ownNotes]);
  const room = [top, nextShown.height - flowed.flow.margins.bottom] as const;
  const { isBeforeHeading } = joint;
  const arrival = {
    ...flowed,
    page: next,
    from: page.id,
    room,
    arriving,
    aside,
    notesHeight,
    begins,
    isBeforeHeading,
    rows,
    rowsHeight,
    opened,
    heading: leftOut,
  };
  answered.set(arrival, change);
  return arrival;
}
