import type { DecimalSign } from '../pages/parseNumber';
import type { StyledCell } from './pageCells';

const CURRENCY = '(?:€|\\$|£|[A-Z]{3})?';
const amount = (digits: string) =>
  new RegExp(`^\\(?[-+−–]? ?${CURRENCY} ?[-+−–]?(?:${digits}) ?(?:${CURRENCY}|%)[-)]?$`);
/** "63.275" may be sixty-three, or sixty-three thousand. */
const OPEN = amount('[1-9]\\d{0,2}[.,]\\d{3}');
/** Decimals behind thousands, or as many as no thousands are: these tell their sign. */
const TOLD = amount(
  "[1-9]\\d{0,2}([ .,'’])\\d{3}(?:\\1\\d{3})*(?!\\1)(?<grouped>[.,])\\d+|(?:0|\\d{4,})(?<long>[.,])\\d+|\\d{1,3}(?<short>[.,])(?:\\d\\d|\\d{4,})",
);
/** The number of an item, or a day. */
const ITEM = /^\d\d?\.\d\d$/;

function signOf({ text, isText }: StyledCell): DecimalSign | undefined {
  const plain = text.replace(/[\xa0\u2009\u202f]/g, ' ');
  if (isText || ITEM.test(plain)) return undefined;
  const { grouped, long, short } = TOLD.exec(plain)?.groups ?? {};
  return (grouped ?? long ?? short) as DecimalSign | undefined;
}

type Row = readonly (StyledCell | undefined)[];
const signsOf = (cells: Row) => new Set(cells.flatMap(cell => (cell && signOf(cell)) ?? []));

/**
 * Where dollars stand beside euros, a table writes decimals in two ways. Then its column tells how a number is meant, or else
 * that all of its row have their decimals behind the same sign. Where neither does, it stays a text.
 */
export function tellOpenSigns(rows: readonly Row[]) {
  const isOpen = (cell: StyledCell | undefined) => !!cell && !cell.isText && OPEN.test(cell.text);
  if (!rows.some(row => row.some(isOpen)) || signsOf(rows.flat()).size < 2) return;
  const columns = Array.from({ length: Math.max(...rows.map(row => row.length)) }, (_, column) =>
    signsOf(rows.map(row => row[column])),
  );
  for (const row of rows) {
    const inRow = signsOf(row);
    for (const [column, cell] of row.entries()) {
      if (!cell || !isOpen(cell)) continue;
      const inColumn = columns[column];
      const own = /[.,]/.exec(cell.text)?.[0] as DecimalSign;
      const [sign] = inColumn?.size === 1 ? inColumn : inRow.size === 1 && inRow.has(own) ? inRow : [];
      if (!sign) cell.isText = true;
      else if (sign === '.') cell.decimal = sign;
      else delete cell.decimal;
    }
  }
}
