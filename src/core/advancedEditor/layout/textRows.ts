// The rows of a table as its texts stand: whatever is drawn between them.
import { fromTop, heightOf, isBeside, sharesColumn } from './columns';
import type { Extents } from './pushes';

/** In points. */
const NEAR = 2;
/** Of the height of a text: lines of one cell are nearer to each other than rows. */
const LINES = 0.4;

/** The height of its lowest text, which has a single line. */
export const lineOf = (row: readonly Extents[]) => Math.min(...row.map(heightOf));

/** From the top. The cells of a row may have one line or several, and stand at its top, in its middle or at its foot. */
export function textRows<Item extends Extents>(texts: readonly Item[]): Item[][] {
  const lines: Item[][] = [];
  for (const text of fromTop(texts)) {
    const line = lines.at(-1);
    if (line?.some(other => isBeside(other, text) && !sharesColumn(other, text))) line.push(text);
    else lines.push([text]);
  }
  const rows: Item[][] = [];
  for (const line of lines) {
    const row = rows.at(-1);
    if (row && isNextLine(line, row)) row.push(...line);
    else rows.push(line);
  }
  return rows;
}

/** A cell of several lines may be read as several texts. */
function isNextLine([text, ...others]: readonly Extents[], row: readonly Extents[]) {
  if (!text || others.length || row.length < 2) return false;
  const isRight = text.along[0] > Math.min(...row.map(({ along }) => along[0])) + NEAR;
  const most = LINES * Math.min(heightOf(text), lineOf(row));
  return isRight && row.some(other => sharesColumn(other, text) && other.perp[0] - text.perp[1] < most);
}
