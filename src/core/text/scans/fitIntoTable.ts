import { least } from '../../../shared/least';
import { dot } from '../../geometry/geometry';
import { directionsOfScan } from './erasedAreas';
import type { ScanInfo } from './scanInfo';

interface ReadText {
  text: string;
  scan: ScanInfo;
  /** How wide its strokes are, in any unit. */
  stroke: number;
}

/** How far a line reaches along its text, and how high it stands. */
interface Placed {
  from: number;
  to: number;
  height: number;
}

/** As it is read: the sign of its currency may have become a letter. */
const AMOUNT = /^[-–+(]?\d[\d\s.,:]*\p{L}?[€$£%)]?$/u;
const isAmount = ({ text }: ReadText) => text.split('\n').every(line => AMOUNT.test(line.trim()));

/** Lines above and below that tell of a column. */
const NEAREST = 6;
// In shares of the font size.
const SAME_EDGE = 0.15;
const SAME_ROW = 0.4;
/** Between the sizes of texts in one row, which are read less exactly where these are short. */
const LIKE_SIZE = 1.25;
/** Between the strokes of bold letters and of others. */
const BOLDER = 1.3;

function linesOf({ scan }: ReadText): Placed[] {
  const { along, up } = directionsOfScan(scan);
  return scan.lines.map(({ x, y, width }) => {
    const from = dot([x, y], along);
    return { from, to: from + width, height: dot([x, y], up) };
  });
}

/**
 * A short text tells little of its look, and a single line nothing of its column. Amounts get the font of their row, and end
 * where the others of their column do.
 */
export function fitIntoTable<Text extends ReadText>(texts: readonly Text[]): Text[] {
  const lines = texts.map(linesOf);
  const rightmost = Math.max(...lines.flat().map(({ to }) => to));
  return texts.map((text, rank) => {
    const own = lines[rank] as Placed[];
    const [line] = own as [Placed];
    const ofAmount = isAmount(text);
    const { size } = text.scan;
    const row = texts.filter(
      (other, at) =>
        !isAmount(other) && lines[at]?.some(({ height }) => Math.abs(height - line.height) < SAME_ROW * size),
    );
    const scan = ofAmount ? likeRow(text, row) : text.scan;
    if (scan.align !== 'left' || (own.length > 1 && !ofAmount)) return { ...text, scan };
    const others = [...lines.slice(0, rank), ...lines.slice(rank + 1), own.slice(1)].flat();
    return { ...text, scan: { ...scan, align: alignmentIn(line, others, { size, ofAmount, rightmost }) } };
  });
}

function likeRow({ scan, stroke }: ReadText, row: readonly ReadText[]): ScanInfo {
  const { size, lines } = scan;
  const like = least(row, ({ text }) => -text.length);
  if (!like || lines.length > 1 || Math.max(size / like.scan.size, like.scan.size / size) > LIKE_SIZE) return scan;
  const { family, italic, bold: isRowBold, size: rowSize } = like.scan;
  const bold = isRowBold ? stroke * BOLDER > like.stroke : stroke > like.stroke * BOLDER;
  return { ...scan, family, italic, bold, size: rowSize, lines: lines.map(line => ({ ...line, bold, size: rowSize })) };
}

function alignmentIn(
  line: Placed,
  others: readonly Placed[],
  { size, ofAmount, rightmost }: { size: number; ofAmount: boolean; rightmost: number },
): ScanInfo['align'] {
  const away = ({ height }: Placed) => Math.abs(height - line.height);
  const column = others
    .filter(({ from, to }) => from < line.to && to > line.from)
    .sort((a, b) => away(a) - away(b))
    .slice(0, NEAREST);
  const like = (edge: (line: Placed) => number) =>
    column.filter(other => Math.abs(edge(other) - edge(line)) < SAME_EDGE * size).length;
  const [left, right] = [like(({ from }) => from), like(({ to }) => to)];
  if (right > left || (ofAmount && right === left)) return 'right';
  if (left) return 'left';
  if (like(({ from, to }) => (from + to) / 2)) return 'center';
  // At the margin there is no room for more.
  return column.length && line.to > rightmost - SAME_EDGE * size ? 'right' : 'left';
}
