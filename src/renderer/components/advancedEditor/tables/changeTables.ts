/*
 * Inserts a new table and adds or removes rows and columns of the selected one. Both paths store
 * the change first and then open a cell by box id, because the cell to open must already exist in
 * the stored table.
 */
import { extraId } from '../../../../core/advancedEditor/additions/advancedExtras';
import { changeTable, newTable, type TableOperation } from '../../../../core/advancedEditor/additions/tables';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { editorUi, say, selectedBox } from '../../../state/advancedEditor/editorUi';
import { pageInView } from '../../../state/advancedEditor/editorView';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { returnToText } from '../../kit/typedBox/takeFocus';
import { addBox, changeSelected } from '../objects/changeBoxes';
import { pushing } from '../objects/looks';
import { placeFor } from '../objects/placeFor';
import { openBox } from '../objects/typeBox';
import { sheetOf } from '../pages/paper';

/** In points. */
const [MARGIN, COLUMN, ROW] = [72, 100, 18];

/** On the current page, with the caret in its first cell. */
export function insertTable(app: AppWindow, rows: number, columns: number) {
  const page = pageInView(app);
  if (!page) return;
  const cells = newTable(rows, columns);
  const id = extraId('table');
  // Columns get 100 points until the table would pass the margins. On a sheet 595 wide, 3 columns
  // take 300, but 5 would need 500 and share 451.
  const width = Math.min(sheetOf(app, page.id).width - 2 * MARGIN, COLUMN * (cells[0]?.length ?? 1));
  const size = { width, height: ROW * cells.length };
  addBox(app, {
    id,
    kind: 'table',
    page: page.id,
    ...placeFor(app, page.id, size, pushing(app)),
    ...size,
    cells,
    size: 10,
    ...pushing(app),
  });
  app.set(editorUi, { tab: 'table' });
  openBox(app, id, { cell: [0, 0] });
}

const AFTER: readonly TableOperation[] = ['addRow', 'addCol'];

/**
 * Under or beside the cell that was typed last, or at the end of the table. The caret goes to what is new, or stays near
 * what is gone.
 */
export function changeRowsOrColumns(app: AppWindow, operation: TableOperation) {
  // Table and cell are read before typing is finished, so the position is the one at which the
  // user gave the command.
  const before = app.get(selectedBox);
  const { cell } = app.get(editorUi);
  finishTyping(app);
  if (before?.kind !== 'table') return;
  const isOfRows = operation.endsWith('Row');
  const [rows, columns] = [before.cells.length, before.cells[0]?.length ?? 1];
  // The stored cell may lie outside this table, so it is clamped. Without a cell, the last row and
  // column count.
  const [row, column] = cell ? [clamp(cell[0], 0, rows - 1), clamp(cell[1], 0, columns - 1)] : [rows - 1, columns - 1];
  // Adding goes behind the active cell, removing hits it: from row 1, a new row gets index 2,
  // while removal takes index 1.
  const step = AFTER.includes(operation) ? 1 : 0;
  changeSelected(app, 'table', table => changeTable(table, operation, (isOfRows ? row : column) + step));

  const after = app.get(selectedBox);
  if (after?.kind !== 'table') return;
  // The cell count is compared too, as the cells can be a new array of the same size if finishing
  // the typing stored text.
  if (after.cells === before.cells || after.cells.length * (after.cells[0]?.length ?? 1) === rows * columns)
    say(app, t('Un tableau garde au moins une ligne et une colonne.'));
  // Clamped to the new size: after the last of 3 rows is removed, row 2 becomes row 1.
  const near = [
    clamp(row + (isOfRows ? step : 0), 0, after.cells.length - 1),
    clamp(column + (isOfRows ? 0 : step), 0, (after.cells[0]?.length ?? 1) - 1),
  ] as const;
  if (!cell) return;
  openBox(app, after.id, { cell: near });
  // Once its field is there.
  setTimeout(returnToText);
}
