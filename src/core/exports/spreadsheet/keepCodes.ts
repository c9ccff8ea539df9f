import type { DecimalSign } from '../pages/parseNumber';
import type { StyledCell } from './pageCells';

/** "21.06" in a column of days; those before the tenth begin with a zero. */
const DAY = /^(?:[0-2]\d|3[01])\.(?:0[1-9]|1[0-2])$/;
const ITEM = /^([1-9]\d?)\.(\d\d?)$/;

/**
 * Texts of a column that read as numbers and are none: those written as one that begins with a zero, such as "01000" or
 * "02.01", the days of a statement, and the numbers of items, of which "2.10" would become the first.
 */
export function keepCodes(cells: readonly StyledCell[], decimal: DecimalSign) {
  const shapeOf = (text: string) => text.replace(/\d/g, '0');
  const codes = new Set(cells.filter(({ text }) => /^0\d/.test(text)).map(({ text }) => shapeOf(text)));
  const pointed = cells.filter(({ text }) => /^\d+\.\d+$/.test(text));
  const areDays = decimal === ',' && pointed.every(({ text }) => DAY.test(text));
  const areCodes = areDays || areItems(pointed, decimal);
  for (const cell of cells)
    if (codes.has(shapeOf(cell.text)) || (areCodes && pointed.includes(cell))) cell.isText = true;
}

/** Whether each is counted on from the one before. Where amounts have points too, only "2.10" after "2.9" tells. */
function areItems(cells: readonly StyledCell[], decimal: DecimalSign) {
  const items = cells.map(({ text }) => ITEM.exec(text)?.slice(1).map(Number) ?? []);
  const isNext = ([group = 0, item = 0]: readonly number[], at: number) => {
    const [groupBefore = 0, before = 0] = items[at] ?? [];
    return group === groupBefore ? item === before + 1 : group > groupBefore && item === 1;
  };
  const tells = ({ text }: StyledCell, at: number) =>
    decimal === ',' || (text.endsWith('.10') && !!cells[at]?.text.endsWith('.9'));
  return items.length > 1 && items.slice(1).every(isNext) && cells.slice(1).some(tells);
}
