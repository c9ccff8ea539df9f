import type { LayoutLine } from './layoutLines';

const BULLET = /^[•◦▪▫■□●○◆◇►▸▹‣⁃∙·*✓✔➢➤→–—-](?=\s|$)/u;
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
  const lists: FoundList[] = [];
  for (let first = 0; first < lines.length; first += 1) {
    const list = listAt(lines, markers, first);
    if (!list) continue;
    lists.push(list);
    first = list.last;
  }
  return lists;
}

function listAt(lines: readonly LayoutLine[], markers: readonly (ListMarker | undefined)[], first: number) {
  const [start, marker] = [lines[first], markers[first]];
  if (!start || !marker) return undefined;
  const { size, x1 } = start;
  const items = [first];
  let last = first;
  for (let before = start, line = lines[last + 1]; line; before = line, line = lines[last + 1]) {
    const gap = before.y - line.y;
    const pitch = Math.max(size, line.size);
    if (gap <= 0 || gap > 2.2 * pitch) break;
    const isItem = markers[last + 1]?.kind === marker.kind && Math.abs(line.x1 - x1) <= 0.6 * size;
    const goesOn = line.x1 >= x1 + 0.4 * size && gap <= 1.6 * pitch;
    if (!isItem && !goesOn) break;
    last += 1;
    if (isItem) items.push(last);
  }
  return items.length > 1 ? { first, last, items } : undefined;
}
