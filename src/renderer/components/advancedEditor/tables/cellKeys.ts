import type { Cell } from '../../../../core/advancedEditor/additions/advancedExtras';
import { changeTable } from '../../../../core/advancedEditor/additions/tables';
import { boxInHand } from '../../../state/advancedEditor/boxInHand';
import type { Span } from '../../../state/typing/typedHistory';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { changeSelected } from '../objects/changeBoxes';
import { openBox, selectInBox } from '../objects/typeBox';

/** The cell to which a key leads out of another one, where it doesn't move the caret in its text. */
function cellFor(key: string, [row, column]: Cell, { text, selected }: { text: string; selected: Span }): Cell | null {
  const [start, end] = selected;
  if (start !== end) return null;
  if (key === 'ArrowUp' && !text.slice(0, start).includes('\n')) return [row - 1, column];
  if (key === 'ArrowDown' && !text.slice(end).includes('\n')) return [row + 1, column];
  if (key === 'ArrowLeft' && start === 0) return [row, column - 1];
  if (key === 'ArrowRight' && end === text.length) return [row, column + 1];
  return null;
}

/** Of the cell that is being typed, with its text in the lines that one sees. Answers whether the key led to another. */
export function takeCellKey(app: AppWindow, press: KeyboardEvent, shown: { text: string; selected: Span }) {
  const { key, ctrlKey, altKey, shiftKey, isComposing } = press;
  const { typed } = app.get(boxInHand);
  const { box } = typed?.history.present ?? {};
  if (!typed?.cell || box?.kind !== 'table' || ctrlKey || altKey || isComposing) return false;
  const [rows, columns] = [box.cells.length, box.cells[0]?.length ?? 1];
  if (key === 'Tab') {
    const next = typed.cell[0] * columns + typed.cell[1] + (shiftKey ? -1 : 1);
    if (next >= 0) openCell(app, box.id, [Math.floor(next / columns), next % columns], rows);
    return true;
  }
  const cell = shiftKey ? null : cellFor(key, typed.cell, shown);
  if (!cell || cell[0] < 0 || cell[1] < 0 || cell[0] >= rows || cell[1] >= columns) return false;
  openCell(app, box.id, cell, rows);
  // The caret goes on in the direction from which it came.
  if (key === 'ArrowRight' || key === 'ArrowDown') selectInBox(app, [0, 0]);
  return true;
}

/** After the last row there is another one. */
function openCell(app: AppWindow, id: string, cell: Cell, rows: number) {
  if (cell[0] >= rows) {
    finishTyping(app);
    changeSelected(app, 'table', table => changeTable(table, 'addRow', rows));
  }
  openBox(app, id, { cell });
}
