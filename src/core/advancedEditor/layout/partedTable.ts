import type { TableBox } from '../additions/advancedExtras';
import { changeTable, tableShares } from '../additions/tables';
import { CELL_MARGIN, lookOfCell, tableEdges, USUAL_RULE } from './boxObjects';
import { isBrought, isForward } from './carriedTotals';

/** Further pages, for the rows of a table that don't fit on its own. */
export interface FurtherRoom {
  /** Between which heights their text stands. */
  room: readonly [top: number, bottom: number];
  /** What they show already: a heading that all pages have isn't repeated. */
  texts: readonly string[];
  /** The rows stand right below that. */
  hasHeading?: true | undefined;
}

/** In points. */
const NEARLY = 0.5;

/** Bold or coloured from one side to the other. */
const standsOut = ({ cells, looks }: TableBox, row: number) =>
  !!cells[row]?.some(Boolean) &&
  cells[row].every((cell, column) => {
    const { fill, style } = looks?.[row]?.[column] ?? {};
    return !cell || !!fill || !!style?.bold;
  });

function hasHeading(table: TableBox, texts: readonly string[]) {
  const others = table.cells.map((_, row) => row).slice(1);
  const printed = new Set(texts.join(' ').split(/\s+/));
  const isPrinted = table.cells[0]?.every(cell => cell.split(/\s+/).every(word => !word || printed.has(word)));
  return !isPrinted && standsOut(table, 0) && others.filter(row => standsOut(table, row)).length < others.length / 2;
}

/** The table with some of its rows only. */
function rowsOf(table: TableBox, rows: ReadonlySet<number>): TableBox {
  const { ys } = tableEdges(table);
  const heights = table.cells.map((_, row) => (ys[row + 1] ?? 0) - (ys[row] ?? 0));
  const gone = table.cells.flatMap((_, row) => (rows.has(row) ? [] : row)).reverse();
  const left = gone.reduce((table, row) => changeTable(table, 'removeRow', row), table);
  const own = heights.filter((_, row) => rows.has(row));
  const height = own.reduce((sum, height) => sum + height, 0);
  return { ...left, height, rowHeights: own.map(own => own / height), ...onRowsOf(table, rows) };
}

/** What goes with some of its rows. */
function onRowsOf({ comments, zones, cells }: TableBox, rows: ReadonlySet<number>): Partial<TableBox> {
  const order = [...rows].sort((a, b) => a - b);
  const own = <Item extends { row: number }>(items: readonly Item[]) =>
    items.flatMap(item => {
      const row = Math.min(item.row, cells.length - 1);
      return rows.has(row) ? { ...item, row: order.indexOf(row) + item.row - row } : [];
    });
  return { ...(comments && { comments: own(comments) }), ...(zones && { zones: own(zones) }) };
}

/** In points: rules are traced about so exactly. */
const SAME_EDGE = 2;

/**
 * How many rows a table has above those that come from the page before: it stands where `heading` was printed, and begins with
 * rows as high, in which some of its texts still are. What lies on them would leave them.
 */
export function rowsOfHeading(
  table: TableBox,
  { top, end, texts }: { top: number; end: number; texts: readonly string[] },
): number | undefined {
  const isSame = (one: number, other: number) => Math.abs(one - other) < SAME_EDGE;
  const rows = tableEdges(table).ys.findIndex(y => y > 0 && isSame(table.y + y, end));
  const own = table.cells.slice(0, rows).flatMap(cells => cells.map(cell => cell.replace(/\s+/g, ' ').trim()));
  const isHeld = [...(table.comments ?? []), ...(table.zones ?? [])].some(({ row }) => row < rows);
  // Without a rule above its heading, a table may begin a little higher than what was printed.
  const isThere = Math.abs(table.y - top) < (end - top) / 2;
  const isIt = isThere && texts.some(text => own.includes(text.trim()));
  return rows > 0 && rows < table.cells.length && isIt && !isHeld ? rows : undefined;
}

/** The first rows of a table so much higher than the others, for what comes between them. */
export function openedTable(table: TableBox, rows: number, by: number): TableBox[] {
  const numbers = table.cells.map((_, row) => row);
  const [heading, others] = [numbers.slice(0, rows), numbers.slice(rows)].map(own => rowsOf(table, new Set(own)));
  if (!heading || !others) return [table];
  return [
    { ...heading, id: `${table.id}h`, y: table.y - by, onward: undefined },
    { ...others, y: table.y + heading.height },
  ];
}

export interface PartedTable {
  /** Each further page begins with its first row. */
  repeats: boolean;
  /** Nothing where not even its first rows fit. */
  staying: TableBox | undefined;
  /** One for each further page. */
  further: readonly TableBox[];
}

/** The table down to `floor`, and the rows that have no place there. */
export function partedTable(
  table: TableBox,
  floor: number,
  { room: [top, bottom], texts, hasHeading: isBelow }: FurtherRoom,
): PartedTable {
  const { ys } = tableEdges(table);
  const { length } = table.cells;
  // A cell that covers several rows stays whole.
  const canPart = (at: number) =>
    table.cells.every((cells, row) =>
      cells.every((_, column) => at <= row || at >= row + (lookOfCell(table, [row, column]).down ?? 1)),
    );
  const places = ys.map((_, at) => at).filter(at => at > 0 && canPart(at));
  const heading = hasHeading(table, texts) ? 1 : 0;

  /** The row up to which the page has those that begin with `from`. */
  function endOn([start, end]: readonly [number, number], from: number) {
    const room = end - start - (from > 0 ? (ys[heading] ?? 0) : 0) + NEARLY;
    return places.findLast(at => at > (from || heading) && (ys[at] ?? 0) - (ys[from] ?? 0) <= room);
  }
  function part(from: number, to: number): TableBox {
    const isOn = (row: number) => (row >= from && row < to) || row < heading;
    const rows = rowsOf(table, new Set(table.cells.flatMap((_, row) => (isOn(row) ? row : []))));
    // A repeated heading has no comments; its zones hide the same words.
    return from > 0 && rows.comments ? { ...rows, comments: rows.comments.filter(({ row }) => row >= heading) } : rows;
  }

  const fitting = endOn([table.y, floor], 0) ?? 0;
  // « À reporter » goes with the last row above it.
  const isForwardAlone = fitting === length - 1 && isForward(table.cells[fitting] ?? []);
  const staying = (isForwardAlone && places.findLast(at => at > heading && at < fitting)) || fitting;
  if (staying === length || (!staying && table.y <= top)) return { repeats: heading > 0, staying: table, further: [] };
  const further: TableBox[] = [];
  for (let from = staying; from < length; ) {
    const to = endOn([top, bottom], from) ?? places.find(at => at > (from || heading)) ?? length;
    const rows = part(from, to);
    // Its text begins where that of other pages does.
    const drop = isBelow ? 0 : (rows.looks?.[0]?.find(({ drop }) => drop !== undefined)?.drop ?? CELL_MARGIN);
    further.push({ ...rows, y: top - drop });
    from = to;
  }
  return { repeats: heading > 0, staying: staying ? part(0, staying) : undefined, further };
}

const heightsOf = (table: TableBox) => tableShares(table).rows.map(share => share * table.height);

const looksOf = ({ looks, cells }: TableBox) => looks ?? cells.map(row => row.map(() => ({})));

const rulesOf = ({ rules, cells }: TableBox): NonNullable<TableBox['rules']> =>
  rules ?? {
    level: [...cells.slice(0, 1), ...cells].map(row => row.map(() => USUAL_RULE)),
    upright: cells.map(row => [...row.slice(0, 1), ...row].map(() => USUAL_RULE)),
  };

/** Whether the columns of two tables stand below each other. */
function haveSameColumns(one: TableBox, other: TableBox) {
  const [edges, others] = [one, other].map(table => tableEdges(table).xs.map(x => table.x + x));
  return edges?.length === others?.length && !!edges?.every((x, at) => Math.abs(x - (others?.[at] ?? 0)) < 2 * NEARLY);
}

/** The rows that leave a table above those of it that the next page has already. Nothing where these are of another table. */
export function joinedTable(rows: TableBox, rest: TableBox, repeats: boolean): TableBox | undefined {
  const heading = repeats ? 1 : 0;
  if (rows.size !== rest.size || !haveSameColumns(rows, rest)) return undefined;
  if (heading && String(rows.cells[0]) !== String(rest.cells[0])) return undefined;
  // Each page of a ledger has its own totals.
  if (isForward(rows.cells.at(-1) ?? []) || isBrought(rest.cells[heading] ?? [])) return undefined;
  const more = rows.cells.length - heading;
  const [[above, below], [first, last]] = [
    [heightsOf(rows), heightsOf(rest).slice(heading)],
    [rulesOf(rows), rulesOf(rest)],
  ] as const;
  const heights = [...above, ...below];
  const height = heights.reduce((sum, own) => sum + own, 0);
  const onRows = <Item extends { row: number }>(items: readonly Item[] = [], others: readonly Item[] = []) => [
    ...items,
    ...others.map(item => (item.row < heading ? item : { ...item, row: item.row + more })),
  ];
  return {
    ...rest,
    cells: [...rows.cells, ...rest.cells.slice(heading)],
    height,
    rowHeights: heights.map(own => own / height),
    ...((rows.looks || rest.looks) && { looks: [...looksOf(rows), ...looksOf(rest).slice(heading)] }),
    ...((rows.rules || rest.rules) && {
      rules: {
        level: [...first.level.slice(0, -1), ...last.level.slice(heading)],
        upright: [...first.upright, ...last.upright.slice(heading)],
      },
    }),
    ...((rows.comments || rest.comments) && { comments: onRows(rows.comments, rest.comments) }),
    ...((rows.zones || rest.zones) && { zones: onRows(rows.zones, rest.zones) }),
  };
}
