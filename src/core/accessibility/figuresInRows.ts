// Tables that a file writes in parts: first the words of all rows, say, and then their figures.
import { linesFromTop } from '../text/lines/linesFromTop';
import { isMarker, type Marker, withMarkers } from './readingOrder';

/** As the engine reads it. */
interface TextItem {
  str: string;
  /** Its last two numbers are the origin. */
  transform: readonly number[];
  width: number;
  height: number;
  hasEOL: boolean;
}

const FIGURE = /^[^\p{L}]*\d[^\p{L}]*$/u;
/** Fewer may be numbers beside a text. */
const LEAST_ROWS = 3;

/** The same items, unless figures follow elsewhere than in their rows: then each row follows as it is seen. */
export function figuresInRows<Item extends TextItem>(items: readonly (Item | Marker)[]): readonly (Item | Marker)[] {
  const runs = items.filter((item): item is Item => !isMarker(item));
  const rows = tornRows(runs.filter(({ str }) => str.trim()));
  if (!rows.length) return items;

  const moved = new Set(rows.flat());
  const [before, after]: [Item[], Item[]] = [[], []];
  let others = before;
  let isMoved = false;
  for (const run of runs) {
    // A space goes with the text before it.
    if (run.str.trim()) isMoved = moved.has(run);
    if (isMoved) others = after;
    else others.push(run);
  }
  const originals = new Map<Item, Item>();
  const inRows = rows.flatMap(row => asLine(row, originals));
  return withMarkers(items, [...before, ...inRows, ...after], run => originals.get(run) ?? run);
}

/** From the first row whose figures stand apart from it in the file to the last; none where that is rather a text in columns. */
function tornRows<Item extends TextItem>(texts: readonly Item[]): Item[][] {
  const lines = linesFromTop(texts);
  const apart = lines.map(line =>
    line.flatMap(({ item, rank }, at) => (at > 0 && rank !== (line[at - 1]?.rank ?? 0) + 1 ? [item] : [])),
  );
  const hasFigure = (parts: readonly Item[]) => parts.some(({ str }) => FIGURE.test(str));
  const [from, to] = [apart.findIndex(hasFigure), apart.findLastIndex(hasFigure) + 1];
  const torn = apart.slice(Math.max(from, 0), to);
  const figures = torn.flat().filter(({ str }) => FIGURE.test(str));
  const isTable = torn.filter(hasFigure).length >= LEAST_ROWS && 2 * figures.length >= torn.flat().length;
  return isTable ? lines.slice(from, to).map(line => line.map(({ item }) => item)) : [];
}

/** With a space between two texts, and an end. `originals` learns of which ones the new items are. */
const asLine = <Item extends TextItem>(row: readonly Item[], originals: Map<Item, Item>): Item[] =>
  row.flatMap((item, at) => {
    const next = row[at + 1];
    const end = (item.transform[4] ?? 0) + item.width;
    const width = (next?.transform[4] ?? end) - end;
    const shown = { ...item, hasEOL: !next };
    originals.set(shown, item);
    const transform = item.transform.with(4, end);
    return width > 0 ? [shown, { ...item, str: ' ', hasEOL: false, width, height: 0, transform }] : [shown];
  });
