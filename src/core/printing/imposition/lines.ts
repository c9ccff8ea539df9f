/** The columns of a sheet from the left, or its rows from the top. Lengths are in points. */
export interface Lines {
  count: number;
  gutter: number;
  /** More room in the middle of the sheet. */
  middle: number;
}

/** An odd number has no boundary in the middle. */
export const linesOf = (count: number, gutter: number, middle: number): Lines => ({
  count,
  gutter,
  middle: count % 2 ? 0 : middle,
});

const blanksOf = ({ count, gutter, middle }: Lines) => (count - 1) * gutter + middle;

/** Of each line when all of them, with their blanks, fill a length. */
export const sizeIn = (lines: Lines, length: number) => (length - blanksOf(lines)) / lines.count;

/** What lines of this size take with their blanks. */
export const lengthOf = (lines: Lines, size: number) => lines.count * size + blanksOf(lines);

/** From the beginning of the first line to that of this one. */
export const startOf = ({ count, gutter, middle }: Lines, index: number, size: number) =>
  index * (size + gutter) + (index >= count / 2 ? middle : 0);

/** What lies between this line and the one before it. */
export const blankBefore = ({ count, gutter, middle }: Lines, index: number) =>
  gutter + (index === count / 2 ? middle : 0);
