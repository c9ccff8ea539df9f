// Comments on a table that can be changed go with their row.
import { clamp } from '../../../shared/clamp';
import type { Annotation } from '../../comments/annotation';
import { withoutOrigin } from '../../comments/copyComment';
import { annotationBounds } from '../../comments/shape/bounds';
import { translateAnnotation } from '../../comments/shape/changeShape';
import { isShownByFile } from '../../comments/takenComment';
import type { Pages } from '../../document/pageList';
import type { PageRef } from '../../document/pageRef';
import { centerOf, transformRect, vectorBetween } from '../../geometry/geometry';
import { viewportTransform } from '../../geometry/viewGeometry';
import type { ExtraBox, RowComment, TableBox } from '../additions/advancedExtras';
import { type PageGeom, tableEdges, toPageRect } from './boxObjects';

/** In points: a note in the margin belongs to the row beside which it stands. */
const BESIDE = 40;
/** Of a table: what is higher, such as a frame around it, belongs to no row. */
const HIGHEST = 0.5;

/** The comments that lie on the rows of a table, both as the page shows them. */
export function commentsOn(table: TableBox, comments: readonly Annotation[], geom: PageGeom): RowComment[] {
  const toShown = viewportTransform(geom.view, 1, geom.rotation);
  const { ys } = tableEdges(table);
  return comments.flatMap(comment => {
    const area = transformRect(toShown, annotationBounds(comment));
    const [x, y] = centerOf(area);
    const [right, down] = [x - table.x, y - table.y];
    const beside = comment.kind === 'note' ? BESIDE : 0;
    const isOn = down > 0 && down < table.height && right > -beside && right < table.width + beside;
    if (!isOn || area[3] - area[1] > HIGHEST * table.height) return [];
    const row = clamp(
      ys.findLastIndex(edge => edge <= down),
      0,
      table.cells.length - 1,
    );
    return { id: comment.id, row, at: [right, down - (ys[row] ?? 0)] as const };
  });
}

const tablesIn = (boxes: readonly ExtraBox[]) =>
  boxes.filter((box): box is TableBox => box.kind === 'table' && !!box.comments?.length);

/** The comments of a page, those on its tables where their rows are now. */
export function commentsInRows({ annotations }: PageRef, boxes: readonly ExtraBox[], geom: PageGeom) {
  const places = new Map(
    tablesIn(boxes).flatMap(table => {
      const { ys } = tableEdges(table);
      return (table.comments ?? []).map(({ id, row, at: [right, down] }) => {
        const place = toPageRect(geom, table.x + right, table.y + (ys[row] ?? table.height) + down, 0, 0);
        return [id, centerOf(place)] as const;
      });
    }),
  );
  const moved = annotations.map(comment => {
    const place = places.get(comment.id);
    const by = place && vectorBetween(centerOf(annotationBounds(comment)), place);
    return by && Math.hypot(...by) > 0.01 ? translateAnnotation(comment, ...by) : comment;
  });
  return moved.some((comment, at) => comment !== annotations[at]) ? moved : annotations;
}

/** The pages with the comments of each table on its page: its rows may go on on another one, or text has taken them along. */
export function withCommentsOfTables(pages: Pages, boxes: readonly ExtraBox[]): Pages {
  const pageOf = new Map(tablesIn(boxes).flatMap(({ page, comments = [] }) => comments.map(({ id }) => [id, page])));
  if (!pageOf.size) return pages;
  const present = new Set(pages.map(({ id }) => id));
  const strays = pages.flatMap(page =>
    page.annotations.flatMap(comment => {
      const to = pageOf.get(comment.id);
      return to && to !== page.id && present.has(to) && !isShownByFile(comment, page) ? { comment, to } : [];
    }),
  );
  if (!strays.length) return pages;
  const astray = new Set(strays.map(({ comment }) => comment));
  return pages.map(page => {
    const staying = page.annotations.filter(comment => !astray.has(comment));
    const coming = strays.flatMap(({ comment, to }) => (to === page.id ? withoutOrigin(comment) : []));
    return coming.length || staying.length < page.annotations.length
      ? { ...page, annotations: [...staying, ...coming] }
      : page;
  });
}
