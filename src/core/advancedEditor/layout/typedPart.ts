// What is typed at once of an added box: all of a text box, or one cell of a table.
import type { AddedText } from '../../addedObjects/addedObject';
import type { Cell, ExtraBox, TableBox, TextBox } from '../additions/advancedExtras';
import {
  boxText,
  cellText,
  grownTable,
  grownText,
  linesIn,
  linesInCell,
  lookOfCell,
  type PageGeom,
} from './boxObjects';

export type TypedBoxKind = TextBox | TableBox;

const FIRST: Cell = [0, 0];

/** As it is drawn. */
export const partOn = (box: TypedBoxKind, cell: Cell = FIRST, geom: PageGeom): AddedText =>
  box.kind === 'text' ? boxText(box, geom) : cellText(box, cell, geom);

/** The text of a box or a cell, in lines. */
export const partLines = (box: TypedBoxKind, cell: Cell = FIRST) =>
  box.kind === 'text' ? linesIn(box) : linesInCell(box, cell);

/** The text of a box or a cell as it was typed, with the formats of its parts. */
export function partText(box: TypedBoxKind, cell: Cell = FIRST): Pick<AddedText, 'text' | 'spans'> {
  if (box.kind === 'table') {
    const { spans } = lookOfCell(box, cell);
    return { text: box.cells[cell[0]]?.[cell[1]] ?? '', ...(spans && { spans }) };
  }
  return { text: box.text, ...(box.spans && { spans: box.spans }) };
}

/** The box grows with it. */
export function withPart(box: TypedBoxKind, cell: Cell = FIRST, { text, spans }: Pick<AddedText, 'text' | 'spans'>) {
  if (box.kind === 'text') {
    const { spans: _, ...rest } = box;
    return grownText({ ...rest, text, ...(spans && { spans }) });
  }
  const cells = withCell(box.cells, cell, text);
  const { spans: before, ...look } = lookOfCell(box, cell);
  if (!spans && !before) return grownTable({ ...box, cells }, cell);
  const looks = withCell(box.looks ?? box.cells.map(row => row.map(() => ({}))), cell, {
    ...look,
    ...(spans && { spans }),
  });
  return grownTable({ ...box, cells, looks }, cell);
}

const withCell = <Item>(rows: readonly (readonly Item[])[], [row, column]: Cell, item: Item) =>
  rows.map((line, at) => (at === row ? line.with(column, item) : line));

/** Its texts take more lines when it becomes narrower. */
export function heldTexts<Box extends ExtraBox>(box: Box): Box | TypedBoxKind {
  if (box.kind === 'text') return grownText(box);
  if (box.kind !== 'table') return box;
  const cells = box.cells.flatMap((line, row) => line.map((_, column): Cell => [row, column]));
  return cells.reduce<TableBox>(grownTable, box);
}
