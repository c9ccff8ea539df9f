import type { CellText, Extent } from './joinColumns';

/** A drawn cell with its text. */
export interface FilledCell extends Extent {
  /** What its lines say, from the top. */
  lines: readonly CellLine[];
}

interface CellLine extends CellText {
  /** Of the baseline. */
  y: number;
  size: number;
}

/** A longer text is no row, but stands in a frame: alone, or beside another. */
const MOST_LINES = 12;
/** In text sizes, from one line to the next. */
const LARGEST_PITCH = 2;

/**
 * Whether the texts between two level lines are one row of a table, some of which go on in further lines. Rows without lines
 * between them may stand there too.
 */
export function isOneRow(cells: readonly FilledCell[], isHeading: boolean) {
  const long = cells.filter(({ lines }) => lines.length > 1);
  // Where a single cell has more lines, they can't be rows.
  return (
    (cells.length > 2 || long.every(({ lines }) => lines.length <= MOST_LINES)) &&
    long.every(isOneText) &&
    (long.length < 2 || isHeading || (long.every(isFull) && !long.some(areValues) && !areAlike(cells)))
  );
}

/** Texts that go on hardly ever take as many lines in all cells. */
const areAlike = ([first, ...others]: readonly FilledCell[]) =>
  !!first && first.lines.length > 2 && others.every(({ lines }) => lines.length === first.lines.length);

/** Such as codes or amounts below each other: a column may be just wide enough for them. */
const areValues = ({ lines }: FilledCell) =>
  lines.length > 2 && lines.every(({ text }) => /^\S*\d\S*$/.test(text.trim()));

/** Without parts beside each other, or far from each other. */
const isOneText = ({ lines }: FilledCell) =>
  lines.every(({ y, size }, index) => {
    const pitch = (lines[index - 1]?.y ?? Infinity) - y;
    return pitch > size / 2 && (index === 0 || pitch < LARGEST_PITCH * size);
  });

/** Whether no line of a cell had room for the next word. */
function isFull({ left, right, lines }: FilledCell) {
  const padding = Math.max(0, Math.min(...lines.flatMap(line => [line.left - left, right - line.right])));
  const room = 0.95 * (right - left) - 2 * padding;
  return lines.every((line, index) => {
    const next = lines[index + 1];
    if (!next) return true;
    const [word = ''] = next.text.split(' ');
    const letter = (next.right - next.left) / next.text.length;
    return line.right - line.left + letter * (word.length + 1) > room;
  });
}
