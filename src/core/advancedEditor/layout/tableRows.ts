// A table whose cells get longer or shorter texts: its rows follow, and so does what is drawn below.
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import { type Extents, extentsAt, type ParagraphExtents, type Settled, settle } from './pushes';

/** A paragraph of the page, with its lines. */
export interface FlowingText extends ParagraphExtents {
  /** Its last baseline. */
  base: number;
  /** From one line to the next. */
  spacing: number;
}

/** Where a row has become higher, or lower: what stands lower than this goes down by so much. */
export interface GrownRow {
  low: number;
  by: number;
}

/** The lines that part a table into cells: also the edges of its fills. */
export interface Rules {
  across: readonly Extents[];
  down: readonly Extents[];
}

/** In points: what is thinner is a rule. */
const THICK = 3;
/** Rules so near to each other are one. */
const NEAR = 2;
/** Of the distance between lines: with so much more room below its text than above it, a row was set that high. */
const SPARE = 0.8;

export function rulesOf({ shapes = [], edges = [] }: Pick<PrintedDrawing, 'shapes' | 'edges'>, angle: number): Rules {
  const rules = { across: [] as Extents[], down: [] as Extents[] };
  for (const rect of [...shapes.map(({ rect }) => rect), ...edges]) {
    const shape = extentsAt(rect, angle);
    const { along, perp } = shape;
    if (along[1] - along[0] < THICK) rules.down.push(shape);
    else if (perp[1] - perp[0] < THICK) rules.across.push(shape);
    else rules.across.push(...perp.map(at => ({ along, perp: [at, at] as const })));
  }
  return rules;
}

interface Row {
  texts: FlowingText[];
  /** The rule below it. */
  edge: number;
}

function rowsOf(texts: readonly FlowingText[], { across }: Rules, bottom: number): Row[] {
  const rows: Row[] = [];
  const edgeOf = ({ along, base }: FlowingText) => {
    const middle = (along[0] + along[1]) / 2;
    const below = across.filter(({ along: [from, to], perp }) => from < middle && to > middle && perp[1] < base);
    return Math.max(bottom, ...below.map(({ perp }) => perp[1]));
  };
  for (const text of texts) {
    const edge = edgeOf(text);
    const row = rows.find(other => Math.abs(other.edge - edge) < NEAR);
    if (row) row.texts.push(text);
    else rows.push({ texts: [text], edge });
  }
  return rows.sort((a, b) => b.edge - a.edge);
}

/** Between the vertical rules that reach down to the lower edge of the row. */
function cellsOf({ texts, edge }: Row, { down }: Rules): FlowingText[][] {
  const cells = new Map<number, FlowingText[]>();
  const [top] = texts.map(({ perp }) => perp[1]).sort((a, b) => b - a) as [number];
  const beside = down.filter(
    ({ perp: [low, high] }) => low < edge + NEAR + THICK && high > Math.min(top, edge + THICK),
  );
  for (const text of texts) {
    const middle = (text.along[0] + text.along[1]) / 2;
    const before = Math.max(
      -Infinity,
      ...beside.flatMap(({ along }) => (along[0] < middle ? Math.round(along[0]) : [])),
    );
    const cell = cells.get(before);
    if (cell) cell.push(text);
    else cells.set(before, [text]);
  }
  return [...cells.values()];
}

/** An empty cell is as high as a line. */
const inCell = ({ isGone, ...text }: FlowingText): FlowingText =>
  isGone ? { ...text, grown: Math.min(0, text.spacing + text.perp[0] - text.perp[1]) } : text;

/** Each row stays as much higher than its longest cell as it was. */
export function settleTable(
  texts: readonly FlowingText[],
  { perp: [bottom, top], rules }: Extents & { rules: Rules },
): Pick<Settled, 'pushes'> & { rows: GrownRow[] } {
  const pushes = new Map<string, number>();
  const grown: GrownRow[] = [];
  for (const row of rowsOf(texts, rules, bottom)) {
    const { edge } = row;
    const cells = cellsOf(row, rules).map(cell => ({
      ...settle(cell.map(inCell)),
      low: Math.min(...cell.map(({ perp }) => perp[0])),
    }));
    const highest = Math.max(...row.texts.map(({ perp }) => perp[1]));
    const roof = Math.min(top, ...rules.across.flatMap(({ perp }) => (perp[0] > highest - NEAR ? perp[0] : [])));
    const within = new Map(cells.flatMap(({ pushes }) => [...pushes]));
    for (const { key, perp, spacing } of row.texts) {
      const down = grown.reduce((sum, { low, by }) => (low > perp[1] - spacing / 2 ? sum + by : sum), 0);
      pushes.set(key, down + (within.get(key) ?? 0));
    }

    const room = Math.min(...cells.map(({ low }) => low)) - edge;
    const left = Math.min(...cells.map(({ low, grown }) => low - grown)) - edge;
    const more = room - Math.max(0, roof - highest);
    const spare = more > SPARE * Math.min(...row.texts.map(({ spacing }) => spacing)) ? more : 0;
    const by = room - left > 0 ? Math.max(0, room - left - spare) : spare ? 0 : room - left;
    // Rules between the lines of a cell go with these.
    const steps = cells.length === 1 ? (cells[0]?.steps.slice(0, -1) ?? []) : [];
    for (const step of steps) if (step.by) grown.push(step);
    const last = by - steps.reduce((sum, step) => sum + step.by, 0);
    if (Math.abs(last) > 0.01) grown.push({ low: edge + 0.5, by: last });
  }
  return { pushes, rows: grown };
}
