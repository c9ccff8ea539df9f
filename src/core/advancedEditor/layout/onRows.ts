// Comments and zones to redact on a table that can be changed go with their row.
import { clamp } from '../../../shared/clamp';
import { compact, unlessEmpty } from '../../../shared/compact';
import type { Annotation } from '../../comments/annotation';
import { withoutOrigin } from '../../comments/copyComment';
import { annotationBounds } from '../../comments/shape/bounds';
import { translateAnnotation } from '../../comments/shape/changeShape';
import { isShownByFile } from '../../comments/takenComment';
import type { Pages } from '../../document/pageList';
import type { PageRef } from '../../document/pageRef';
import { centerOf, moveRect, type Rect, transformRect, vectorBetween } from '../../geometry/geometry';
import { viewportTransform } from '../../geometry/viewGeometry';
import { addZones, keepRedactions, type Zone, zonesOf } from '../../redaction/zones';
import type { ExtraBox, RowComment, TableBox } from '../additions/advancedExtras';
import { type PageGeom, tableEdges, toPageRect } from './boxObjects';

/** In points: a note in the margin belongs to the row beside which it stands. */
const BESIDE = 40;
/** Of a table: what is higher, such as a frame around it, belongs to no row. */
const HIGHEST = 0.5;
/** In points. */
const SAME = 0.5;

/** What lies on the rows of a table: comments as the page shows them, and zones as it shows them and its record has them. */
export function onRowsOf(
  table: TableBox,
  comments: readonly Annotation[],
  zones: readonly (readonly [shown: Rect, zone: Rect])[],
  geom: PageGeom,
): Pick<TableBox, 'comments' | 'zones'> {
  const toShown = viewportTransform(geom.view, 1, geom.rotation);
  const { ys } = tableEdges(table);
  function placeOf(rect: Rect, beside = 0) {
    const area = transformRect(toShown, rect);
    const [x, y] = centerOf(area);
    const [right, down] = [x - table.x, y - table.y];
    const isOn = down > 0 && down < table.height && right > -beside && right < table.width + beside;
    if (!isOn || area[3] - area[1] > HIGHEST * table.height) return undefined;
    const row = clamp(
      ys.findLastIndex(edge => edge <= down),
      0,
      table.cells.length - 1,
    );
    return { row, at: [right, down - (ys[row] ?? 0)] as const };
  }
  return compact({
    comments: unlessEmpty(
      comments.flatMap(comment => {
        const place = placeOf(annotationBounds(comment), comment.kind === 'note' ? BESIDE : 0);
        return place ? { id: comment.id, ...place } : [];
      }),
    ),
    zones: unlessEmpty(
      zones.flatMap(([shown, zone]) => {
        const place = placeOf(shown);
        return place ? { zone, page: table.page, ...place } : [];
      }),
    ),
  });
}

const tablesIn = (boxes: readonly ExtraBox[]) =>
  boxes.filter((box): box is TableBox => box.kind === 'table' && !!(box.comments || box.zones));

const middleIn = (table: TableBox, { row, at: [right, down] }: Pick<RowComment, 'row' | 'at'>, geom: PageGeom) => {
  const top = tableEdges(table).ys[row] ?? table.height;
  return centerOf(toPageRect(geom, table.x + right, table.y + top + down, 0, 0));
};

/** The comments of a page, those on its tables where their rows are now. */
export function commentsInRows({ annotations }: PageRef, boxes: readonly ExtraBox[], geom: PageGeom) {
  const places = new Map(
    tablesIn(boxes).flatMap(table =>
      (table.comments ?? []).map(comment => [comment.id, middleIn(table, comment, geom)] as const),
    ),
  );
  const moved = annotations.map(comment => {
    const place = places.get(comment.id);
    const by = place && vectorBetween(centerOf(annotationBounds(comment)), place);
    return by && Math.hypot(...by) > 0.01 ? translateAnnotation(comment, ...by) : comment;
  });
  return moved.some((comment, at) => comment !== annotations[at]) ? moved : annotations;
}

/**
 * The page with the zones on its tables where their rows are now. One that text has taken elsewhere stays there too: rather
 * is too much hidden than a word bared.
 */
export function zonesInRows(page: PageRef, boxes: readonly ExtraBox[], geom: PageGeom): PageRef {
  const tables = tablesIn(boxes).filter(({ zones }) => zones);
  if (!tables.length) return page;
  const own = zonesOf(page);
  const taken = new Set<number>();
  const placed: Zone[] = [];
  for (const table of tables)
    for (const { zone, page: _, isGone, ...place } of table.zones ?? []) {
      const rect = moveRect(zone, vectorBetween(centerOf(zone), middleIn(table, place, geom)));
      const isThere = (side: number, at: number) => Math.abs(side - (rect[at] ?? 0)) < SAME;
      const find = (isIt: (zone: Zone) => boolean) => own.findIndex((zone, at) => !taken.has(at) && isIt(zone));
      const same = find(({ rect }) => String(rect) === String(zone));
      const at = same < 0 ? find(({ rect }) => rect.every(isThere)) : same;
      if (at >= 0) taken.add(at);
      if (!isGone) placed.push({ text: '', ...own[at], rect });
    }
  const [left = page] = keepRedactions([page], (_, at) => !taken.has(at));
  return addZones([left], page.id, placed)[0] ?? page;
}

/**
 * The pages with what lies on each table on its page: its rows may go on on another one, or text has taken comments along.
 */
export function withRowsOnPages(pages: Pages, boxes: readonly ExtraBox[]): Pages {
  const tables = tablesIn(boxes);
  const present = new Set(pages.map(({ id }) => id));
  const pageOf = new Map(tables.flatMap(({ page, comments = [] }) => comments.map(({ id }) => [id, page])));
  const left = new Set(
    tables.flatMap(({ page: now, zones = [] }) =>
      zones.flatMap(({ page, zone }) => (page !== now && present.has(now) ? `${page} ${zone}` : [])),
    ),
  );
  const own = left.size
    ? keepRedactions(pages, ({ id, redactions }, at) => !left.has(`${id} ${redactions[at]}`))
    : pages;
  const strays = own.flatMap(page =>
    page.annotations.flatMap(comment => {
      const to = pageOf.get(comment.id);
      return to && to !== page.id && present.has(to) && !isShownByFile(comment, page) ? { comment, to } : [];
    }),
  );
  if (!strays.length) return own;
  const astray = new Set(strays.map(({ comment }) => comment));
  return own.map(page => {
    const staying = page.annotations.filter(comment => !astray.has(comment));
    const coming = strays.flatMap(({ comment, to }) => (to === page.id ? withoutOrigin(comment) : []));
    return coming.length || staying.length < page.annotations.length
      ? { ...page, annotations: [...staying, ...coming] }
      : page;
  });
}
