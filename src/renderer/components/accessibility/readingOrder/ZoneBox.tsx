/*
 * Draws one reading zone as a button laid over the page. The first rectangle, taken through the
 * matrix, gives the box, and all that is drawn inside is placed from that box's corner. A table
 * shows its cells as SVG paths; a zone of another type shows its further rectangles instead.
 * Handles are named in `data-handle`, as "resize" or "col 1", so that a press on one tells which
 * side or limit is held.
 */
import '../../kit/placed/cornerHandle.css';
import { memo } from 'react';
import type { ReadingZone, TableCell, TableGrid } from '../../../../core/accessibility/zones/readingZone';
import { columnEdges, rowEdges } from '../../../../core/accessibility/zones/tableGrid';
import { type Matrix, moveRect, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { type Box, boxOfRect } from '../../../../core/viewer/pageLayout';
import { t } from '../../../i18n';
import { classes } from '../../kit/classes';
import { boxPath } from '../../kit/pageLayers/svgPaths';
import { edgeHandles } from './edgeHandles';
import { zoneName, zoneTitle } from './zoneTitle';

interface ZoneBoxProps {
  zone: ReadingZone;
  /** From 1. */
  rank: number;
  /** Over larger ones. */
  level: number;
  /**
   * Compared by identity in `memo`: a new matrix with equal numbers draws the zone again.
   */
  toLayer: Matrix;
  isChosen: boolean;
  /**
   * Leaves the box without a tabIndex, so that the Tab key passes over it.
   */
  isPassive: boolean;
  hasHandles: boolean;
}

/** Each zone draws only when it changes. */
export const ZoneBox = memo(function ZoneBox(props: ZoneBoxProps) {
  const { zone, rank, level, toLayer, isChosen, isPassive, hasHandles } = props;
  // The first rectangle counts as part 1, which is why the title of `parts[0]` says part 2.
  const { id, type, rect, parts = [], table } = zone;
  const outer = boxOfRect(transformRect(toLayer, rect));
  const isTable = type === 'Table';
  const title = zoneTitle(rank, zone);
  /** From the corner of the first rectangle. */
  const inner = (box: Box) => ({ ...box, left: box.left - outer.left, top: box.top - outer.top });
  return (
    // biome-ignore lint/a11y/useSemanticElements: it holds handles
    <div
      data-key={id}
      role="button"
      tabIndex={isPassive ? undefined : 0}
      aria-pressed={isChosen}
      aria-label={title}
      title={title}
      className={classes('reading-zone', `zone-${type}`, isChosen && 'chosen')}
      style={{ ...outer, zIndex: level }}
    >
      {isTable && table && <Cells rect={rect} table={table} toLayer={toLayer} corner={outer} />}
      {!isTable &&
        parts.map((part, at) => (
          <span
            // biome-ignore lint/suspicious/noArrayIndexKey: a part is known by its place
            key={at}
            className="zone-part"
            title={`${zoneName(rank, zone)} — ${t('partie {n}', { n: at + 2 })}`}
            style={inner(boxOfRect(transformRect(toLayer, part)))}
          />
        ))}
      <b className="zone-rank">{rank}</b>
      {hasHandles &&
        isTable &&
        table &&
        edgeHandles(zone, table, toLayer).map(({ axis, index, line }) => (
          <span
            key={`${axis} ${index}`}
            data-handle={`${axis} ${index}`}
            className={line.height > line.width ? 'zone-edge upright' : 'zone-edge'}
            style={inner(line)}
          />
        ))}
      {hasHandles && <span className="corner-handle" data-handle="resize" title={t('Glisser pour redimensionner')} />}
    </div>
  );
});

interface CellsProps {
  rect: Rect;
  table: TableGrid;
  toLayer: Matrix;
  corner: Box;
}

/** Two paths: a table may have thousands. */
function Cells({ rect: [x1, y1, x2, y2], table, toLayer, corner }: CellsProps) {
  // Edges are shares of the width: with x from 10 to 90, an edge of 0.25 lies at 10 + 0.25 × 80 =
  // 30.
  const columns = columnEdges(table).map(edge => x1 + edge * (x2 - x1));
  // Shares of the height, but from the top, where y is greatest: with y from 80 to 120, an edge of
  // 0.25 lies at 120 - 0.25 × 40 = 110.
  const rows = rowEdges(table).map(edge => y2 - edge * (y2 - y1));
  const pathOf = (cells: readonly TableCell[]) =>
    cells
      .map(({ row, col, rowSpan, colSpan }) => {
        // A cell ends at the edge where its span ends: column 1 with a span of 2 goes from edge 1
        // to edge 3. An edge that the grid lacks gives way to the side of the zone.
        const [left = x1, right = x2] = [columns[col], columns[col + colSpan]];
        const [top = y2, bottom = y1] = [rows[row], rows[row + rowSpan]];
        // The SVG sits inside the box, so the corner of the box is taken off the place on the
        // layer.
        return boxPath(moveRect(transformRect(toLayer, [left, bottom, right, top]), [-corner.left, -corner.top]));
      })
      .join('');
  return (
    <svg className="zone-cells" aria-hidden="true">
      <path d={pathOf(table.cells.filter(({ header }) => !header))} />
      <path className="headers" d={pathOf(table.cells.filter(({ header }) => header))} />
    </svg>
  );
}
