import type { DocxPage } from '../pages/exportPage';
import type { BodyLine } from './decorateLines';
import type { PageItem } from './exportStructure';
import { paragraphBlocks } from './paragraphBlocks';
import { alignedGrid, type LineRange, overlaps, tableRuns, taggedGrid, taggedTableRuns } from './tables';

interface TableRange extends LineRange {
  /** What the lines become. */
  items: () => { y: number; item: PageItem }[];
}

/** What stands on a page, in reading order. */
export function pageItems(
  { images, links }: Pick<DocxPage, 'images' | 'links'>,
  lines: readonly BodyLine[],
): PageItem[] {
  const text = (part: readonly BodyLine[]): { y: number; item: PageItem }[] =>
    part[0] ? [{ y: part[0].y, item: { kind: 'text', paragraphs: paragraphBlocks(part, links) } }] : [];
  const inRange = ({ from, to }: LineRange) => lines.slice(from, to + 1);
  const yOf = ({ from }: LineRange) => lines[from]?.y ?? 0;

  const tagged = taggedTableRuns(lines).map(
    (range): TableRange => ({
      ...range,
      items: () => {
        const { table } = range;
        const others = inRange(range).flatMap(line => {
          const segments = line.segments.filter(({ cell }) => cell?.table !== table);
          return segments.length ? [{ ...line, segments }] : [];
        });
        return [{ y: yOf(range), item: { kind: 'table', table: taggedGrid(inRange(range), table) } }, ...text(others)];
      },
    }),
  );
  const aligned = (range: LineRange, header: boolean): TableRange => ({
    ...range,
    items: () => [{ y: yOf(range), item: { kind: 'table', table: alignedGrid(inRange(range), header) } }],
  });
  const parties = partyRuns(lines).filter(run => !tagged.some(other => overlaps(run, other)));
  const plain = tableRuns(lines).filter(run => ![...tagged, ...parties].some(other => overlaps(run, other)));
  const tables = [
    ...tagged,
    ...parties.map(range => aligned(range, false)),
    ...plain.map(range => aligned(range, true)),
  ].toSorted((a, b) => a.from - b.from);

  const items: { y: number; item: PageItem }[] = [];
  let pending: BodyLine[] = [];
  const close = () => {
    items.push(...text(pending));
    pending = [];
  };
  for (let index = 0; index < lines.length; index++) {
    const table = tables.find(({ from }) => from === index);
    if (table) {
      close();
      items.push(...table.items());
      index = table.to;
      continue;
    }
    const line = lines[index] as BodyLine;
    const before = pending.at(-1);
    if (before && images.some(({ rect: [, , , top] }) => before.y > top && top >= line.y)) close();
    pending.push(line);
  }
  close();
  for (const image of images) items.push({ y: image.rect[3], item: { kind: 'image', image } });
  return items.toSorted((a, b) => b.y - a.y).map(({ item }) => item);
}

function partyRuns(lines: readonly BodyLine[]): LineRange[] {
  const runs: LineRange[] = [];
  lines.forEach(({ party }, index) => {
    const run = runs.at(-1);
    if (party && run?.to === index - 1) run.to = index;
    else if (party) runs.push({ from: index, to: index });
  });
  return runs.filter(({ from, to }) => to > from);
}
