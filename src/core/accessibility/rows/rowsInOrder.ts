// The text of a page as people see it: in a table, one whole row after the other.
import { FROM_RIGHT } from '../../text/lines/fromRight';
import { isMarker, type Marker, withMarkers } from '../readingOrder';
import { joinRows } from './joinRows';
import { tornRows } from './tornRows';
import { type TextItem, textsOf, writtenRows } from './writtenRows';

/** More are the signs of a drawing. */
const MOST_ROWS = 1000;

/** Texts that follow each other. Those of a `row` stand in one line. */
interface Part<Item> {
  texts: readonly Item[];
  row: boolean;
}

/** The same items, unless a table has rows that follow in parts, or on several lines: then each follows as one line. */
export function rowsInOrder<Item extends TextItem>(items: readonly (Item | Marker)[]): readonly (Item | Marker)[] {
  const runs = items.filter((item): item is Item => !isMarker(item));
  const parts = partsInOrder(runs.filter(({ str }) => str.trim()));
  if (!parts) return items;
  const originals = new Map<Item, Item>();
  return withMarkers(items, laidOut(runs, parts, originals), run => originals.get(run) ?? run);
}

/** Nothing where all of it may stay as the file has it. */
function partsInOrder<Item extends TextItem>(texts: readonly Item[]): Part<Item>[] | undefined {
  const written = writtenRows(texts);
  if (written.length > MOST_ROWS) return undefined;
  const torn = tornRows(written);
  // Those of Arabic and Hebrew tables are written from the right.
  const inOrder = texts.some(({ str }) => FROM_RIGHT.test(str)) ? undefined : joinRows(written);
  if (inOrder && !(torn.length && tornRows(inOrder.rows).length))
    return inOrder.rows.map(row => ({ texts: textsOf(row), row: inOrder.ofTables.has(row) }));
  if (!torn.length) return undefined;

  const moved = new Set(torn.flat());
  const first = texts.findIndex(text => moved.has(text));
  return [
    { texts: texts.slice(0, first), row: false },
    ...torn.map(texts => ({ texts, row: true })),
    { texts: texts.slice(first).filter(text => !moved.has(text)), row: false },
  ];
}

/** All `runs`, with a space between two texts of a row, and an end after it. `originals` learns of which ones new items are. */
function laidOut<Item extends TextItem>(
  runs: readonly Item[],
  parts: readonly Part<Item>[],
  originals: Map<Item, Item>,
) {
  // A space goes with the text before it.
  const spaces = new Map<Item | undefined, Item[]>();
  const next = new Map<Item, Item>();
  let text: Item | undefined;
  for (const run of runs) {
    if (run.str.trim()) {
      if (text) next.set(text, run);
      text = run;
    } else spaces.set(text, [...(spaces.get(text) ?? []), run]);
  }
  const copyOf = (item: Item, changed: Partial<TextItem>) => {
    const copy = { ...item, ...changed };
    originals.set(copy, item);
    return copy;
  };
  const found = [...(spaces.get(undefined) ?? [])];
  for (const [at, { texts, row }] of parts.entries()) {
    for (const [rank, text] of texts.entries()) {
      const after = texts[rank + 1];
      const own = [text, ...(spaces.get(text) ?? [])];
      const isSame = next.get(text) === (after ?? parts[at + 1]?.texts[0]);
      if (!row && isSame) found.push(...own);
      else if (!after || !row) found.push(copyOf(text, { hasEOL: true }));
      else if (isSame && own.length === 1 && !text.hasEOL) found.push(text);
      else {
        found.push(copyOf(text, { hasEOL: false }), spaceBetween(text, after));
      }
    }
  }
  return found;
}

function spaceBetween<Item extends TextItem>(text: Item, after: Item): Item {
  const [a = 1, b = 0, , , x = 0, y = 0] = text.transform;
  const length = Math.hypot(a, b) || 1;
  const end = [x + (text.width * a) / length, y + (text.width * b) / length];
  const width = Math.max((after.transform[4] ?? 0) - (end[0] ?? 0), 1);
  return { ...text, str: ' ', hasEOL: false, width, height: 0, transform: [...text.transform.slice(0, 4), ...end] };
}
