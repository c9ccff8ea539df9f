import { GERMAN_DATE } from '../../text/lines/germanDate';
import { countsOf, type ItemCount, nextCount } from './itemNumbers';
import { BULLET } from './itemStart';
import type { Draft } from './paragraphs';
import { textOfItem } from './places/placeParts';
import { dropStart, textOf } from './runs';

const NUMBER = /^\d{1,3}\.\s+/;
/** What may go on with a tagged list, such as an item that was typed into the page later. */
const LABEL = /^(\(?(?:\d+\.)*[\p{L}\d]{1,5}\s?[.)°]\)?)\s+/u;
/** Between two items, there may be a paragraph or two. */
const MOST_BETWEEN = 3;
/** Between the texts of two items, or their numbers. */
const SAME_PLACE = 12;

interface OpenList {
  id: string;
  last: ItemCount;
  /** Where the number of its last item stands; tags don't tell it. */
  x: number | undefined;
  textX: number;
  index: number;
  /** As its tags name it. */
  tag: string | undefined;
  items: { draft: Draft; label: string; count: ItemCount; length: number }[];
}

/**
 * Numbers that follow each other are counted by the program that opens the file, and all say there what they say on the
 * page: where a number isn't the next one, another list begins with it.
 */
export function markLists(drafts: readonly Draft[]): void {
  dropBullets(drafts);
  const lists: OpenList[] = [];
  drafts.forEach((draft, index) => {
    const { block, lines, edges } = draft;
    const text = textOf(block.runs);
    const isPlain = !block.role && !block.leader && !GERMAN_DATE.test(text);
    const [start = '', label = block.label] = (isPlain && LABEL.exec(text)) || [];
    if (!label) return;
    const tag = block.label && block.list;
    const at = (x = 0) => x - edges.left;
    const x = tag ? undefined : at(lines[0]?.segments[0]?.x);
    const textX = at(textOfItem({ block: { ...block, runs: dropStart(block.runs, start.length) }, lines }));
    const isBelow = (list: OpenList) =>
      index - list.index <= MOST_BETWEEN &&
      Math.abs(x === undefined || list.x === undefined ? list.textX - textX : list.x - x) < SAME_PLACE;
    const open = lists.findLast(list => nextCount(list.last, label) && ((tag && list.tag === tag) || isBelow(list)));
    const count = open ? nextCount(open.last, label) : countsOf(label)[0];
    if (!count || !(tag || open?.tag || NUMBER.test(text))) return;
    const item = { draft, label, count, length: start.length };
    const place = { last: count, x, textX, index };
    if (open) {
      open.items.push(item);
      Object.assign(open, place, { tag: tag ?? open.tag });
    } else lists.push({ id: `list ${lists.length}`, ...place, tag, items: [item] });
  });
  for (const { id, items, tag } of lists) {
    if (items.length < 2 && !tag) continue;
    for (const { draft, label, count, length } of items) {
      if (tag && length) dropLabel(draft, length);
      Object.assign(draft.block, { role: 'ol', list: id, label, count, runs: dropStart(draft.block.runs, length) });
    }
  }
}

/** Among tagged items, whose lines begin with their texts, one that was typed later has its number where they have theirs. */
function dropLabel({ block, lines }: Draft, length: number) {
  const [line] = lines;
  const [segment, ...others] = line?.segments ?? [];
  if (!line || !segment) return;
  const x = textOfItem({ block: { ...block, runs: dropStart(block.runs, length) }, lines });
  const width = segment.width - (x - segment.x);
  lines[0] = { ...line, segments: [{ ...segment, text: segment.text.slice(length), x, width }, ...others] };
}

/** Where a list has its numbers in its texts, what has none there is no item with a bullet: nobody sees one. */
function dropBullets(drafts: readonly Draft[]) {
  const numbered = new Set(drafts.flatMap(({ block, lines }) => (block.role ? [] : (lines[0]?.tag?.list ?? []))));
  for (const { block, lines } of drafts) {
    const { role = '', list = '', label } = lines[0]?.tag ?? {};
    if (role === 'li' && !label && numbered.has(list) && !BULLET.test(lines[0]?.segments[0]?.text ?? ''))
      delete block.role;
  }
}

/** To the next level, in text sizes. */
const LEAST_STEP = 0.7;
const MOST_LEVELS = 8;

/** Items that stand further right than those before them are a list in the list. */
export function markLevels(drafts: readonly Draft[]): void {
  let open: number[] = [];
  let between = 0;
  for (const { block, lines, edges } of drafts) {
    if (block.role !== 'li' && block.role !== 'ol') {
      between++;
      if (between > MOST_BETWEEN || block.role) open = [];
      continue;
    }
    between = 0;
    const x = (lines[0]?.segments[0]?.x ?? 0) - edges.left;
    const step = LEAST_STEP * block.size;
    while (open.length > 1 && x < (open.at(-1) ?? 0) - step) open.pop();
    if (!open.length || x > (open.at(-1) ?? 0) + step) open.push(x);
    const level = Math.min(open.length - 1, MOST_LEVELS);
    if (level) block.level = level;
  }
}
