import { type KeyboardEvent, type MouseEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { TableCell, TableGrid } from '../../../../core/accessibility/zones/readingZone';
import { cellAt } from '../../../../core/accessibility/zones/tableGrid';
import { t } from '../../../i18n';
import { classes } from '../../kit/classes';

export type Square = readonly [row: number, col: number];

/** In pixels, as in the style sheet. */
const ROW_HEIGHT = 26;
/** Beyond the view, so many rows are in the page. */
const NEAR_ROWS = 15;

interface TableCellsProps {
  table: TableGrid;
  selected: ReadonlySet<TableCell>;
  focus: Square;
  /** With Shift, `extends` is true: the selection goes from where it began to there. */
  onSelect(square: Square, extending: boolean): void;
}

/** One stop for Tab, then the arrows. */
export function TableCells({ table, selected, focus, onSelect }: TableCellsProps) {
  const grid = useRef<HTMLDivElement>(null);
  const [firstSeen, setFirstSeen] = useState(0);
  const focused = cellAt(table, ...focus);
  const [from, to] = [firstSeen - NEAR_ROWS, firstSeen + 2 * NEAR_ROWS];

  function select(event: MouseEvent) {
    const at = (event.target as Element).closest<HTMLElement>('[data-cell]')?.dataset.cell;
    const cell = at && table.cells[Number(at)];
    if (cell) onSelect([cell.row, cell.col], event.shiftKey);
  }

  function takeKey(press: KeyboardEvent) {
    if (!focused || press.ctrlKey || press.altKey) return;
    const { row, col, rowSpan, colSpan } = focused;
    const steps: Record<string, Square> = {
      ArrowUp: [row - 1, focus[1]],
      ArrowDown: [row + rowSpan, focus[1]],
      ArrowLeft: [focus[0], col - 1],
      ArrowRight: [focus[0], col + colSpan],
    };
    const next = steps[press.key];
    if (!next) return;
    press.preventDefault();
    if (!cellAt(table, ...next)) return;
    flushSync(() => onSelect(next, press.shiftKey));
    grid.current?.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a frame is not wanted
    <div
      ref={grid}
      role="group"
      aria-label={t('Cellules du tableau (Maj + clic pour en sélectionner plusieurs)')}
      className="table-cells"
      style={{
        gridTemplateColumns: `repeat(${table.cols}, minmax(28px, 1fr))`,
        gridTemplateRows: `repeat(${table.rows}, ${ROW_HEIGHT}px)`,
      }}
      onClick={select}
      onKeyDown={takeKey}
      onScroll={({ currentTarget }) =>
        setFirstSeen(Math.floor(currentTarget.scrollTop / ROW_HEIGHT / NEAR_ROWS) * NEAR_ROWS)
      }
    >
      {table.cells.map((cell, at) => {
        const { row, col, rowSpan, colSpan, header, id } = cell;
        if (cell !== focused && (row + rowSpan <= from || row >= to)) return null;
        const isMerged = rowSpan > 1 || colSpan > 1;
        const span = isMerged ? t(' (fusionnée : {rows} × {cols})', { rows: rowSpan, cols: colSpan }) : '';
        return (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: cells are known by their places
            key={at}
            type="button"
            data-cell={at}
            tabIndex={cell === focused ? 0 : -1}
            aria-pressed={selected.has(cell)}
            className={classes(header && 'header')}
            title={t('Ligne {r}, colonne {c}{span}', { r: row + 1, c: col + 1, span })}
            style={{ gridArea: `${row + 1} / ${col + 1} / span ${rowSpan} / span ${colSpan}` }}
          >
            {header ? 'TH' : 'TD'}
            {id && ` #${id}`}
          </button>
        );
      })}
    </div>
  );
}
