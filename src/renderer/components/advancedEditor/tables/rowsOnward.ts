// A table that has grown beyond its page goes on on further ones, as text does.

import { type ExtraBox, extraId, type TableBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { CELL_MARGIN, type PageGeom } from '../../../../core/advancedEditor/layout/boxObjects';
import { withFrameMarks } from '../../../../core/advancedEditor/layout/frameMarks';
import type { PageFlow } from '../../../../core/advancedEditor/layout/pageFlow';
import { type FurtherRoom, type PartedTable, partedTable } from '../../../../core/advancedEditor/layout/partedTable';
import { tableBoxes } from '../../../../core/advancedEditor/layout/tableBoxes';
import { insertPages } from '../../../../core/document/pageList';
import { newPageId, type PageRef } from '../../../../core/document/pageRef';
import { transformRect } from '../../../../core/geometry/geometry';
import { displaySize, type PageSize } from '../../../../core/geometry/pageSize';
import { viewportTransform } from '../../../../core/geometry/viewGeometry';
import { sizeIn } from '../../../pdf/opening/source';
import { additions, changeDraft } from '../../../state/advancedEditor/editorUi';
import { type FlowedPage, type GoingRows, textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';
import { wholeHeight, writtenBoxes } from '../layout/carryBoxes';
import { countOn, leavesNumbers } from '../layout/countOn';
import { type FramedPrint, geomOf } from '../layout/printedPages';
import { numbersFor, sheetFor } from '../layout/sheets';
import { joinRows, takeUpTable } from './joinRows';

/** A table that its page has no room for. */
export interface LongTable {
  table: TableBox;
  /** So much further down than in the editor it stands once text of the page before has come. */
  down: number;
  /** How far down it may reach, from the top of the page as it is shown. */
  floor: number;
}

/** Tables may reach as far down as the text of their page, or as they did when the editor was opened. */
function floorOf({ stood }: TableBox, { margins }: PageFlow, geom: PageGeom, height: number) {
  const end = stood ? transformRect(viewportTransform(geom.view, 1, geom.rotation), stood)[3] : 0;
  return Math.max(height - margins.bottom + CELL_MARGIN, end);
}

/** Those of a page that have got rows, or were pushed down, and reach below the end of its text. */
export function longTablesOn(boxes: readonly ExtraBox[], page: PageRef, size: PageSize, flowed: FlowedPage) {
  const { flow } = flowed;
  const geom = geomOf(size, page);
  return boxes.flatMap((box): LongTable[] => {
    // What the text has taken there goes on as a whole.
    const { leaves: goesOn, parts } = flow.boxes.get(box.id) ?? {};
    if (box.kind !== 'table' || box.page !== page.id || !(box.push || parts) || goesOn) return [];
    const there = { flowOf: () => flowed, goesOn: () => false, rowsOf: () => undefined };
    const [written = box] = writtenBoxes([box], there, () => geom).staying;
    const floor = floorOf(box, flow, geom, displaySize(size, page.rotation).height);
    return written.y + box.height > floor + 0.5 ? [{ table: box, down: written.y - box.y, floor }] : [];
  });
}

/** What tells which tables have no room on their pages. */
const flowingTables = ({ get }: AppWindow) =>
  [
    get(additions).boxes,
    get(documentState).pages,
    get(sourceLookup),
    get(textFlow).pages,
    get(textFlow).arrivals,
  ] as const;

export const longTables = derive(flowingTables, (boxes: readonly ExtraBox[], pages, source, flows, arrivals) =>
  pages.flatMap(page => {
    const flowed = arrivals.get(page.id) ?? flows.get(page.id);
    const size = flowed && sizeIn(source(page.sourceId), page);
    return size ? longTablesOn(boxes, page, size, flowed) : [];
  }),
);

/** Tables of an earlier day that the text has pushed so far: they become such that can be changed. */
export const earlierLongTables = derive(flowingTables, (boxes, pages, source, flows, arrivals) =>
  pages.flatMap(page => {
    const size = sizeIn(source(page.sourceId), page);
    const moves = (arrivals.get(page.id) ?? flows.get(page.id))?.flow.boxes;
    const isLong = (id: string) => !!moves?.get(id)?.parts && !boxes.some(box => box.id === id);
    if (!size || !moves || !Array.from(moves.keys()).some(isLong)) return [];
    const geom = geomOf(size, page);
    return tableBoxes(page.objects, page.id, geom).flatMap(({ box, parts }) =>
      isLong(box.id) ? { box, parts, geom } : [],
    );
  }),
);

/** Tables whose rows have no better place: they are left as they are. */
const unparted = new WeakSet<TableBox>();

export function rowsToPlace(app: AppWindow) {
  const goingOn = new Set(Array.from(app.get(textFlow).arrivals.values(), ({ rows }) => rows?.table));
  return app.get(longTables).filter(({ table }) => !unparted.has(table) && !goingOn.has(table.id));
}

/** What stays is where it stands in the editor. */
function parted({ table, down, floor }: LongTable, room: FurtherRoom): PartedTable {
  const { staying, ...others } = partedTable({ ...table, y: table.y + down }, floor, room);
  return { ...others, staying: staying && { ...staying, y: table.y } };
}

function withoutOrigin(table: TableBox): TableBox {
  const { printedIn: _, printedBy: _by, push: _push, stood: _stood, onward: _onward, ...part } = table;
  return part;
}

const known = new WeakMap<TableBox, { end: number; rows: GoingRows }>();

/** The rows of a table for which its page has no room, as one that can stand below the heading on the next page. */
export function goingRows(long: LongTable, next: FramedPrint) {
  const { table, down, floor } = long;
  const last = known.get(table);
  if (last && Math.abs(last.end - floor + down) < 0.01) return last.rows;
  const texts = next.blocks.map(({ flowText }) => flowText);
  const { staying, further } = parted(long, { room: [0, Infinity], texts });
  const [rest, ...others] = further;
  if (!staying || !rest || others.length) return undefined;
  const going = { ...withoutOrigin(rest), id: extraId('table'), y: staying.y + staying.height };
  const rows: GoingRows = { table: table.id, staying, going };
  known.set(table, { end: floor - down, rows });
  return rows;
}

/** Puts the rows that no longer fit on pages of their own, after that of their table. */
export async function placeRows(app: AppWindow): Promise<void> {
  for (const { geom, ...table } of app.get(earlierLongTables)) await takeUpTable(app, table, geom);
  // Where those stand.
  await app.get(textFlow).follower?.settle();
  for (const long of rowsToPlace(app)) {
    const { table } = long;
    const { pages } = app.get(documentState);
    const page = pages.find(({ id }) => id === table.page);
    if (!page) continue;
    const joined = await joinRows(app, table, parted(long, { room: [0, Infinity], texts: [] }));
    if (joined) {
      unparted.add(joined);
      continue;
    }
    const [sheet, numbers] = await Promise.all([sheetFor(app, page, true), numbersFor(app, [page.id])]);
    const { staying: first, further } = parted(long, {
      room: sheet.room,
      hasHeading: sheet.hasHeading,
      texts: sheet.blocks.map(({ flowText }) => flowText),
    });
    if (!further.length) {
      unparted.add(table);
      continue;
    }
    const staying = first && { ...first, onward: wholeHeight(table) - first.height };
    const added = further.map(() => withFrameMarks({ ...sheet.page, id: newPageId() }, sheet, pages));
    const parts = further.map(
      (part, at): TableBox => ({ ...withoutOrigin(part), id: extraId('table'), page: added[at]?.id ?? '' }),
    );
    if (staying) unparted.add(staying);
    if (leavesNumbers(pages, new Map([[page.id, sheet]]), numbers)) app.set(textFlow, { areRowsUncounted: true });
    changeDraft(app, (pages, extras) => ({
      pages: countOn(insertPages(pages, pages.findIndex(({ id }) => id === page.id) + 1, added), {
        added: new Map(added.map(({ id }) => [id, sheet])),
        numbers,
      }),
      additions: {
        ...extras,
        pages: [...extras.pages, ...added.map(({ id }) => ({ id, goesOn: true as const }))],
        boxes: extras.boxes.flatMap(box => (box.id === table.id ? [...(staying ? [staying] : []), ...parts] : box)),
      },
    }));
  }
}
