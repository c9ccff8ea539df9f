import type { LayoutLine } from './layoutLines';

/** Word's own bullets are a letter o, and signs of fonts that have no meaning in others. */
const BULLET = /^[o\uf000-\uf0ff•◦▪▫■□●○◆◇►▸▹‣⁃∙·*✓✔➢➤→–—-](?=\s|$)/u;
const NUMBER = /^\(?\d{1,3}(?:[.)]|°\)?)(?=\s|$)/;
const LETTER = /^\(?(?:[a-z]|[A-Z]|[ivxlcdm]{2,6}|[IVXLCDM]{2,6})[.)](?=\s|$)/;

export interface ListMarker {
  /** The items of a list have the same. */
  kind: string;
  text: string;
}

/** What stands before the text of an item. */
export function listMarker(text: string): ListMarker | undefined {
  const start = text.trimStart();
  const bullet = BULLET.exec(start)?.[0];
  if (bullet) return { kind: `bullet${bullet}`, text: bullet };
  const number = NUMBER.exec(start)?.[0];
  if (number) return { kind: 'number', text: number };
  const letter = LETTER.exec(start)?.[0];
  return letter ? { kind: 'alpha', text: letter } : undefined;
}

/** The lines of a list, by their places. */
export interface FoundList {
  first: number;
  last: number;
  /** Where its items begin. */
  items: number[];
}

export function findLists(lines: readonly LayoutLine[]): FoundList[] {
  const markers = lines.map(({ segments }) => listMarker(segments[0].text));
  const spacing = usualSpacing(lines);
  const lists: FoundList[] = [];
  for (let first = 0; first < lines.length; first += 1) {
    const list = listAt(lines, markers, first, spacing);
    if (!list) continue;
    lists.push(list);
    first = list.last;
  }
  return lists;
}

const isBold = ({ segments }: LayoutLine) => segments.every(({ bold }) => bold);

/** After a list whose bullets stand in the margin, text begins where the items do. */
const isHeading = (line: LayoutLine, before: LayoutLine) => isBold(line) && !isBold(before);

/** From one line to the next, in font sizes. */
function usualSpacing(lines: readonly LayoutLine[]) {
  const steps = lines.flatMap(({ y, size }, index) => ((lines[index - 1]?.y ?? y) - y) / size || []);
  return steps.sort((a, b) => a - b)[Math.floor(steps.length / 2)] ?? 0;
}

function listAt(
  lines: readonly LayoutLine[],
  markers: readonly (ListMarker | undefined)[],
  first: number,
  spacing: number,
): FoundList | undefined {
  const [start, marker] = [lines[first], markers[first]];
  if (!start || !marker) return undefined;
  const { size, x1 } = start;
  const items = [first];
  let last = first;
  for (let before = start, line = lines[last + 1]; line; before = line, line = lines[last + 1]) {
    const gap = before.y - line.y;
    const pitch = Math.max(size, line.size);
    if (gap <= 0 || gap > Math.max(2.2, 1.4 * spacing) * pitch) break;
    const isItem = markers[last + 1]?.kind === marker.kind && Math.abs(line.x1 - x1) <= 0.6 * size;
    const goesOn =
      !isHeading(line, before) && line.x1 >= x1 + 0.4 * size && gap <= Math.max(1.6, 1.1 * spacing) * pitch;
    if (!isItem && !goesOn) break;
    last += 1;
    if (isItem) items.push(last);
  }
  return items.length > 1 ? { first, last, items } : undefined;
}
