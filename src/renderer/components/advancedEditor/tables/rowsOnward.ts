// A table that has grown beyond its page goes on on further ones, as text does.
import { type ExtraBox, extraId, type TableBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import type { PageFlow } from '../../../../core/advancedEditor/layout/pageFlow';
import { partedTable } from '../../../../core/advancedEditor/layout/partedTable';
import { tableBoxes } from '../../../../core/advancedEditor/layout/tableBoxes';
import { insertPages } from '../../../../core/document/pageList';
import { newPageId } from '../../../../core/document/pageRef';
import { transformRect } from '../../../../core/geometry/geometry';
import { displaySize, type PageSize, totalRotation } from '../../../../core/geometry/pageSize';
import { viewportTransform } from '../../../../core/geometry/viewGeometry';
import { sizeIn } from '../../../pdf/opening/source';
import { additions, changeDraft } from '../../../state/advancedEditor/editorUi';
import { type GoingRows, textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';
import { wholeHeight } from '../layout/carryBoxes';
import { countOn, leavesNumbers } from '../layout/countOn';
import { type FramedPrint, framedPage, geomOf } from '../layout/printedPages';
import { numbersFor, sheetFor } from '../layout/sheets';
import { joinRows, takeUpTable } from './joinRows';

/** In points: what is closer to the foot of a page may not be printed. */
const LEAST_MARGIN = 14;

/** What keeps its place at the foot of a page, from the top of that as it is shown. */
function footOf({ blocks, feet }: PageFlow, { view }: PageSize, rotation: number) {
  const toShown = viewportTransform(view, 1, rotation);
  return Math.min(...blocks.flatMap(({ key, bbox }) => (feet.has(key) ? transformRect(toShown, bbox)[1] : [])));
}

/** Tables that have got rows, or were pushed down, and reach below their page or over its footer. */
export const longTables = derive(
  ({ get }) => [get(additions).boxes, get(documentState).pages, get(sourceLookup), get(textFlow).pages],
  (boxes: readonly ExtraBox[], pages, source, flows) =>
    boxes.filter((box): box is TableBox => {
      // What the text has taken there goes on as a whole.
      const flow = flows.get(box.page)?.flow;
      const { leaves: goesOn, parts } = flow?.boxes.get(box.id) ?? {};
      const page = box.kind === 'table' && (box.push || parts) && !goesOn && pages.find(({ id }) => id === box.page);
      const size = page && sizeIn(source(page.sourceId), page);
      if (!size) return false;
      const end = displaySize(size, page.rotation).height - LEAST_MARGIN;
      const foot = flow ? footOf(flow, size, totalRotation(size, page.rotation)) : end;
      return box.y + box.height > Math.min(end, foot) + 0.5;
    }),
);

/** Tables of an earlier day that the text has pushed so far: they become such that can be changed. */
export const earlierLongTables = derive(
  ({ get }) => [get(additions).boxes, get(documentState).pages, get(sourceLookup), get(textFlow).pages],
  (boxes, pages, source, flows) =>
    pages.flatMap(page => {
      const size = sizeIn(source(page.sourceId), page);
      const moves = flows.get(page.id)?.flow.boxes;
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
  return app.get(longTables).filter(table => !unparted.has(table) && !goingOn.has(table.id));
}

/** How far down a table may reach, from the top of the page as it is shown. */
function floorOf({ blocks, frame, geom }: FramedPrint, height: number) {
  const toShown = viewportTransform(geom.view, 1, geom.rotation);
  const feet = blocks
    .filter(({ key }) => frame.texts.has(key))
    .map(({ bbox }) => transformRect(toShown, bbox)[1])
    .filter(top => top > height / 2);
  return Math.min(height - LEAST_MARGIN, ...feet);
}

function withoutOrigin(table: TableBox): TableBox {
  const { printedIn: _, printedBy: _by, push: _push, stood: _stood, onward: _onward, ...part } = table;
  return part;
}

const known = new WeakMap<TableBox, GoingRows>();

/** The rows of a table for which its page has no room, as one that can stand below the heading on the next page. */
export function goingRows(table: TableBox, page: FramedPrint, next: FramedPrint, height: number) {
  const last = known.get(table);
  if (last) return last;
  const texts = next.blocks.map(({ flowText }) => flowText);
  const { staying, further } = partedTable(table, floorOf(page, height), { room: [0, Infinity], texts });
  const [rest, ...others] = further;
  if (!staying || !rest || others.length) return undefined;
  const going = { ...withoutOrigin(rest), id: extraId('table'), y: staying.y + staying.height };
  const rows: GoingRows = { table: table.id, staying, going };
  known.set(table, rows);
  return rows;
}

/** Puts the rows that no longer fit on pages of their own, after that of their table. */
export async function placeRows(app: AppWindow): Promise<void> {
  for (const { geom, ...table } of app.get(earlierLongTables)) await takeUpTable(app, table, geom);
  // Where those stand.
  await app.get(textFlow).follower?.settle();
  for (const table of rowsToPlace(app)) {
    const { pages } = app.get(documentState);
    const page = pages.find(({ id }) => id === table.page);
    const source = page && app.get(sourceLookup)(page.sourceId);
    const framed = page && source && (await framedPage(source, page));
    const size = page && sizeIn(source, page);
    if (!framed || !size) continue;
    const { height } = displaySize(size, page.rotation);
    const parted = partedTable(table, floorOf(framed, height), { room: [0, Infinity], texts: [] });
    const joined = await joinRows(app, table, parted);
    if (joined) {
      unparted.add(joined);
      continue;
    }
    const [sheet, numbers] = await Promise.all([sheetFor(app, page), numbersFor(app, [page.id])]);
    const { staying: first, further } = partedTable(table, floorOf(framed, height), {
      room: sheet.room,
      texts: sheet.blocks.map(({ flowText }) => flowText),
    });
    if (!further.length) {
      unparted.add(table);
      continue;
    }
    const staying = first && { ...first, onward: wholeHeight(table) - first.height };
    const added = further.map(() => ({ ...sheet.page, id: newPageId() }));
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
