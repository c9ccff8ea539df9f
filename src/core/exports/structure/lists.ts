import { GERMAN_DATE } from '../../text/lines/germanDate';
import type { Draft } from './paragraphs';
import { dropStart, textOf } from './runs';

const NUMBER = /^(\d{1,3})\.\s+/;
/** Between two items, there may be a paragraph or two. */
const MOST_BETWEEN = 3;

interface OpenList {
  id: string;
  next: number;
  x: number;
  last: number;
  items: { draft: Draft; length: number }[];
}

/** Numbers that follow each other at one place, in a file without tags, count by themselves from now on. */
export function markLists(drafts: readonly Draft[]): void {
  const lists: OpenList[] = [];
  drafts.forEach((draft, index) => {
    const text = textOf(draft.block.runs);
    const match = draft.block.role || draft.block.leader ? null : NUMBER.exec(text);
    if (!match || GERMAN_DATE.test(text)) return;
    const number = Number(match[1]);
    const x = (draft.lines[0]?.segments[0]?.x ?? 0) - draft.edges.left;
    const item = { draft, length: match[0].length };
    const open = lists.findLast(
      list => list.next === number && Math.abs(list.x - x) < 12 && index - list.last <= MOST_BETWEEN,
    );
    if (!open) lists.push({ id: `list ${lists.length}`, next: number + 1, x, last: index, items: [item] });
    else Object.assign(open, { next: number + 1, last: index, items: [...open.items, item] });
  });
  for (const { id, items, next } of lists) {
    if (items.length < 2) continue;
    const start = next - items.length;
    for (const { draft, length } of items) {
      Object.assign(draft.block, { role: 'ol', list: id, runs: dropStart(draft.block.runs, length) });
      if (start !== 1) draft.block.start = start;
    }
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
