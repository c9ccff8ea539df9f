// Rows that no longer fit on their page go above those that the next page has of the same table since an earlier day.
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import type { TableBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import type { PageGeom } from '../../../../core/advancedEditor/layout/boxObjects';
import { joinedTable, type PartedTable } from '../../../../core/advancedEditor/layout/partedTable';
import { type FoundTable, tableBoxes } from '../../../../core/advancedEditor/layout/tableBoxes';
import type { PageRef } from '../../../../core/document/pageRef';
import type { Rect } from '../../../../core/geometry/geometry';
import { transformRect } from '../../../../core/geometry/geometry';
import { viewportTransform } from '../../../../core/geometry/viewGeometry';
import { additions, changeDraft } from '../../../state/advancedEditor/editorUi';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { framedPage } from '../layout/printedPages';
import { takeUp } from '../objects/earlierBoxes';

/** From now on it can be changed. */
export async function takeUpTable(app: AppWindow, { box, parts }: FoundTable, geom: PageGeom) {
  await Promise.all(parts.map(part => part.kind === 'text' && loadFaces(part.style, part.spans)));
  takeUp(app, box, geom);
}

/** The table with which the text of a page begins, if the page has been left as it was. */
async function tableAtTop(app: AppWindow, page: PageRef) {
  const source = app.get(sourceLookup)(page.sourceId);
  const framed = source && (await framedPage(source, page));
  if (!framed || app.get(additions).boxes.some(box => box.page === page.id)) return undefined;
  const { geom, blocks, frame } = framed;
  const toShown = viewportTransform(geom.view, 1, geom.rotation);
  const topOf = (rect: Rect) => transformRect(toShown, rect)[1];
  const texts = blocks.filter(({ key, flowText }) => !frame.texts.has(key) && flowText.trim());
  const tops = [...texts.map(({ bbox }) => topOf(bbox)), ...page.objects.map(({ rect }) => topOf(rect))];
  const found = tableBoxes(page.objects, page.id, geom).find(({ box }) => box.y < Math.min(...tops) + 1);
  return found && { found, geom };
}

/** Whether the rows that leave a table have found their place. */
export async function joinRows(app: AppWindow, table: TableBox, { staying, further, repeats }: PartedTable) {
  const { pages } = app.get(documentState);
  const next = pages[pages.findIndex(({ id }) => id === table.page) + 1];
  const [rows, ...others] = further;
  // What stands below the table would have to follow its last row.
  const hasText = !!app.get(textFlow).pages.get(table.page)?.flow.leaving.length;
  if (!staying || !rows || others.length || !next || hasText) return undefined;
  const top = await tableAtTop(app, next);
  if (!top || !joinedTable(rows, top.found.box, repeats)) return undefined;
  await takeUpTable(app, top.found, top.geom);
  const rest = app.get(additions).boxes.find((box): box is TableBox => box.id === top.found.box.id);
  const joined = rest && joinedTable(rows, rest, repeats);
  if (!joined) return undefined;
  changeDraft(app, (pages, extras) => ({
    pages,
    additions: {
      ...extras,
      boxes: extras.boxes.map(box => (box.id === table.id ? staying : box === rest ? { ...joined, push: true } : box)),
    },
  }));
  return staying;
}
