/** From the left to the right. */
export interface Extent {
  left: number;
  right: number;
}

export interface CellText extends Extent {
  text: string;
}

interface Column extends Extent {
  /** By their rows. A text across several columns is in none of them. */
  texts: Map<number, string>;
}

/** The best way to join the columns up to one of them. */
interface Joined {
  columns: readonly Extent[];
  /** The room that they leave free between the texts of one column. */
  room: number;
}

/**
 * The columns that people see, of those that white space parts, from the left. Neighbours are one where no row has text in
 * both: the heading stands in the middle, and the amounts on the right.
 */
export function joinColumns(columns: readonly Extent[], rows: readonly (readonly CellText[])[]): readonly Extent[] {
  const filled = columns.map(({ left, right }): Column => ({ left, right, texts: new Map() }));
  for (const [row, texts] of rows.entries()) {
    for (const { left, right, text } of texts) {
      const [column, other] = filled.filter(column => left < column.right && right > column.left);
      if (!column || other) continue;
      column.texts.set(row, text);
    }
  }
  const headings = countHeadings(rows);
  const best: [Joined, ...Joined[]] = [{ columns: [], room: 0 }];
  for (const [last, { right }] of filled.entries()) {
    let together: Column | undefined;
    let chosen: Joined | undefined;
    let room = 0;
    for (let first = last; first >= 0; first--) {
      const column = filled[first] as Column;
      if (together && !areOne(column, together, headings)) break;
      if (together) room += together.left - column.right;
      together = together ? joinedWith(column, together) : column;
      const before = best[first] as Joined;
      const joined = { columns: [...before.columns, { left: together.left, right }], room: before.room + room };
      if (!chosen || isBetter(joined, chosen)) chosen = joined;
    }
    if (chosen) best.push(chosen);
  }
  return (best.at(-1) ?? best[0]).columns;
}

/** Each heading finds its column, and rather the nearest one. */
const isBetter = (a: Joined, b: Joined) =>
  a.columns.length < b.columns.length || (a.columns.length === b.columns.length && a.room < b.room);

const joinedWith = (column: Column, next: Column): Column => ({
  left: column.left,
  right: next.right,
  texts: new Map([...next.texts, ...column.texts]),
});

function areOne({ texts }: Column, { texts: others }: Column, headings: number) {
  for (const row of texts.keys()) if (others.has(row)) return false;
  const first = Math.min(...texts.keys(), ...others.keys());
  return ![texts, others].every(column => hasValues(column, first, headings));
}

/** Debits and credits stand in two columns, even where these have no headings. */
function hasValues(texts: Column['texts'], first: number, headings: number) {
  // "2021" below "24d." is an answer of a form.
  const isCode = (text: string) => /\d/.test(text) && !KIND.test(text);
  const areCodes = Array.from(texts).some(([row, text]) => row < headings && isCode(text));
  for (const [row, text] of texts) {
    const isName = row < headings && KIND.test(text) && !areCodes;
    if (row > first ? isValue(text) && !isName : AMOUNT.test(text)) return true;
  }
  return false;
}

/** How many rows stand above the first figure that is no year or day: "2025" or "N-1" names a column there. */
function countHeadings(rows: readonly (readonly CellText[])[]) {
  const isFigure = ({ text }: CellText) => /^\P{L}*\d\P{L}*$/u.test(text) && !YEAR.test(text);
  return Math.max(
    0,
    rows.findIndex(row => row.some(isFigure)),
  );
}

const YEAR = /(?:^|\D)(?:19|20)\d\d$/;

/** What tells the years, quarters or rates of the figures below: "2026", "31/12/2026", "Budget 2026", "T1", "N-1", "%", "5,5 %". */
export const KIND = /(?:^|\D)(?:19|20)\d\d$|^(?:[NQST]\s?[-–]?\s?\d|N)$|%$/;

/** A number or a tick, not a word. */
const isValue = (text: string) => /\d/.test(text) || !/\p{L}{2}/u.test(text);
/** What no heading is: that may be a year. */
export const AMOUNT = /^[-+−]?\s*\d[\d\s]*[.,]\d\d[\s€$£]*$/;
