// Many tables have no grid: a rule under each row, or a ground under every other one. All that draws their rows is one table.
import { heaviest } from '../../../shared/heaviest';
import { inflate, intersect, type Rect, unionOf } from '../../geometry/geometry';
import { throughRules } from '../../pageObjects/grid';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { TextBlock } from '../../text/lines/textBlocks';
import { heightOf, highOf, lowOf, sharesColumn } from './columns';
import { type Extents, extentsAt, rectAt } from './pushes';
import { sameAngle } from './standing';
import { rulesOf } from './tableRows';
import { lineOf, textRows } from './textRows';

interface Part extends Extents {
  drawing: PrintedDrawing;
}

/** Texts that stand side by side. */
interface Row extends Extents {
  texts: readonly Extents[];
}

/** In points: what is drawn for the rows of a table is equally wide, and texts may reach a little over it. */
const NEAR = 2;
/** In points: what is thinner is a rule. */
const THICK = 3;
/** Of the height of its text: so far from its row, a rule or a ground may begin. */
const PADDING = 1.5;
/** Likewise, where more is drawn below it: rows may be set higher than their text. */
const HIGH_ROW = 3.5;
/** Likewise: a row of one text only is lower than a heading between two tables. */
const LOW_ROW = 2.1;
/** In points: an empty row is lower. */
const EMPTY_ROW = 24;
/** So many rows without rules may stand above the first one that has some: headings. */
const MOST_ABOVE = 3;
/** So many below a ground: every other row has none. */
const MOST_BELOW = 1;
const LEAST_ROWS = 2;

/** From the top. */
const rowsIn = (texts: readonly Extents[]): Row[] =>
  textRows(texts).map(texts => ({
    texts,
    along: [Math.min(...texts.map(({ along }) => along[0])), Math.max(...texts.map(({ along }) => along[1]))],
    perp: [lowOf(texts), highOf(texts)],
  }));

const isWithin = ({ along: [from, to] }: Extents, { along }: Extents) => from > along[0] - NEAR && to < along[1] + NEAR;

/** Whether only rows of a table stand between these heights, in the width of this part. */
function areRows(texts: readonly Extents[], part: Part, [low, high]: Extents['perp']) {
  const between = texts.filter(
    text => sharesColumn(text, part) && text.perp[0] + text.perp[1] < 2 * high && text.perp[0] + text.perp[1] > 2 * low,
  );
  if (!between.length) return high - low < EMPTY_ROW;
  if (!between.every(text => isWithin(text, part))) return false;
  const rows = rowsIn(between);
  return rows.every((row, at) => {
    if (row.texts.length < 2) return rows.length === 1 && high - low < LOW_ROW * lineOf(row.texts);
    const above = rows[at - 1]?.perp[0] ?? high;
    const below = at === rows.length - 1 ? row.perp[0] - low : 0;
    return Math.max(above - row.perp[1], below) < HIGH_ROW * lineOf(row.texts);
  });
}

/** From the top, what is drawn for one table after the other. */
function tablesOf(parts: readonly Part[], texts: readonly Extents[]): Part[][] {
  const tables: Part[][] = [];
  for (const part of parts.toSorted((a, b) => b.perp[1] - a.perp[1])) {
    const table = tables.findLast(
      ([first]) => !!first && first.along.every((at, end) => Math.abs(at - (part.along[end] ?? 0)) < NEAR),
    );
    const last = table?.at(-1);
    if (last && areRows(texts, part, [part.perp[1], last.perp[0]])) table?.push(part);
    else tables.push([part]);
  }
  return tables;
}

/** Without rules at its ends that no row is beside: they belong to the header or the footer of the page. */
function withoutEnds(table: readonly Part[], rows: readonly Row[]): Part[] {
  const pitches = table.slice(1).map((part, at) => (table[at]?.perp[0] ?? 0) - part.perp[1]);
  const usual = Math.max(...pitches.slice(1, -1));
  const isOfRow = (part: Part, at: number) => {
    const apart = (row: Row) => Math.max(row.perp[0] - part.perp[1], part.perp[0] - row.perp[1]);
    const isNear = rows.some(row => sharesColumn(row, part) && apart(row) < PADDING * lineOf(row.texts));
    return isNear || (at === table.length - 1 && (pitches[at - 1] ?? 0) < usual + NEAR);
  };
  const [first, last] = [table.findIndex(isOfRow), table.findLastIndex(isOfRow)];
  return first < 0 ? [] : table.slice(first, last + 1);
}

/** The next row beside a table that has the columns of its rows. */
function nextRow(candidates: readonly Row[], rows: readonly Row[], table: Extents, side: 'above' | 'below') {
  const gapTo = ({ perp }: Extents) => (side === 'above' ? perp[0] - table.perp[1] : table.perp[0] - perp[1]);
  const [next] = candidates
    .filter(row => gapTo(row) > -NEAR && sharesColumn(row, table))
    .sort((a, b) => gapTo(a) - gapTo(b));
  const most = Math.max(...rows.map(({ texts }) => texts.length));
  return next &&
    gapTo(next) < PADDING * lineOf(next.texts) &&
    next.texts.length > 1 &&
    next.texts.length >= most / 2 &&
    next.texts.every(
      text => isWithin(text, table) && rows.some(({ texts }) => texts.some(other => sharesColumn(other, text))),
    )
    ? next
    : undefined;
}

/** Where rows part that nothing is drawn between. */
function edgesBetween(rows: readonly Row[], across: readonly number[]): number[] {
  return rows.flatMap((row, at) => {
    const above = rows[at - 1];
    if (!above || row.texts.length < 2) return [];
    const [low, high] = [row.perp[1], above.perp[0]];
    return across.some(edge => edge > low - THICK && edge < high + THICK) ? [] : (low + high) / 2;
  });
}

/** The drawings of a page, with one for each table whose rows are drawn apart. */
export function wholeTables(drawings: readonly PrintedDrawing[], blocks: readonly TextBlock[]): PrintedDrawing[] {
  const angle = heaviest(blocks.map(({ angle, text }) => [Math.round(angle), text.length] as const)) ?? 0;
  const texts = blocks
    .filter(block => sameAngle(block.angle, angle) && block.flowText.trim())
    .map(({ bbox }) => extentsAt(bbox, angle));
  const parts = drawings.flatMap((drawing): Part[] =>
    drawing.shapes && !drawing.images.length ? [{ drawing, ...extentsAt(drawing.rect, angle) }] : [],
  );
  let all = [...drawings];
  for (const drawn of tablesOf(parts, texts)) {
    const within = (low: number, high: number, [first] = drawn) =>
      texts.filter(
        text => !!first && sharesColumn(text, first) && text.perp[0] > low - NEAR && text.perp[1] < high + NEAR,
      );
    const near = rowsIn(within(-Infinity, Infinity));
    const table = withoutEnds(drawn, near);
    const [first, last] = [table[0], table.at(-1)];
    if (!first || !last || first === last) continue;
    let [low, high] = [lowOf(table), highOf(table)];
    // The heading may stand above its rule, and the first row above its ground.
    const isIn = (row: Row) => row.perp[0] > low - NEAR && row.perp[1] < high + NEAR;
    const others = near.filter(row => !isIn(row) && !parts.some(part => !table.includes(part) && covers(part, row)));
    const rows = near.filter(isIn);
    const grow = (side: 'above' | 'below', most: number) => {
      for (let count = 0; count < most; count++) {
        const row = nextRow(others, rows, { along: first.along, perp: [low, high] }, side);
        if (!row) return;
        rows.push(row);
        [low, high] = [Math.min(low, row.perp[0] - NEAR), Math.max(high, row.perp[1] + NEAR)];
      }
    };
    grow('above', MOST_ABOVE);
    if (heightOf(last) > THICK) grow('below', MOST_BELOW);
    rows.sort((a, b) => b.perp[1] - a.perp[1]);
    if (rows.filter(row => row.texts.length > 1).length < LEAST_ROWS) continue;
    const rect = table.reduce<Rect>(
      (rect, { drawing }) => unionOf(rect, drawing.rect),
      rectAt({ along: first.along, perp: [low, high] }, angle),
    );
    const own = all.filter(drawing => intersect(inflate(drawing.rect, 0.1), rect));
    if (own.some(({ shapes, images }) => !shapes || images.length)) continue;
    const shapes = own.flatMap(({ shapes = [] }) => shapes);
    const across = rulesOf({ shapes }, angle).across.map(({ along, perp }) => ({ along, at: perp[1] }));
    const edges = [high, ...edgesBetween(rows, throughRules(across, first.along)), low].map(at =>
      rectAt({ along: first.along, perp: [at, at] }, angle),
    );
    const whole: PrintedDrawing = {
      rect: own.map(({ rect }) => rect).reduce(unionOf, rect),
      images: [],
      shapes,
      edges,
    };
    all = [...all.filter(drawing => !own.includes(drawing)), whole];
  }
  return all;
}

const covers = (part: Extents, { along, perp }: Extents) =>
  sharesColumn(part, { along, perp }) && part.perp[0] < perp[0] + NEAR && part.perp[1] > perp[1] - NEAR;
