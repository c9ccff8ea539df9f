import { heaviest } from '../../../shared/heaviest';
import type { MarkedItem } from './markedItem';

/** How many times as large as the body text a heading is at least. */
const HEADING = 1.2;
/** The same where it is bold, and nothing stands beside it. */
const BOLD_HEADING = 1.05;
/** In points: how far before a picture the text of its column may begin. */
const INDENT = 12;
/** How many letters a heading has at most. */
const LONGEST_HEADING = 200;

export interface TextSizes {
  body: number;
  /** From the largest. */
  headings: readonly number[];
}

/** The text sizes of the whole document. */
export function textSizes(items: readonly MarkedItem[]): TextSizes {
  const weights = new Map<number, number>();
  const bold = new Set<number>();
  for (const item of items) {
    const size = rounded(item.size);
    if (item.kind !== 'text' || size <= 0 || item.chars === 0) continue;
    weights.set(size, (weights.get(size) ?? 0) + item.chars);
    if (item.bold) bold.add(size);
  }
  const most = heaviest(weights);
  // Of a text in 9.96 points, headings have 11.96.
  const body = items.find(({ size, chars }) => chars > 0 && rounded(size) === most)?.size ?? 12;
  const isHeading = (size: number) =>
    size >= rounded(HEADING * body) || (bold.has(size) && size >= BOLD_HEADING * body);
  return { body, headings: [...weights.keys()].filter(isHeading).sort((a, b) => b - a) };
}

const rounded = (size: number) => Math.round(size * 2) / 2;

export interface TagBlock {
  type: 'P' | 'H1' | 'H2' | 'H3' | 'Figure';
  items: readonly MarkedItem[];
}

type Group = [MarkedItem, ...MarkedItem[]];

/**
 * The elements of a page without zones, in the order of the content. Texts with the same block number are one. A form
 * that is drawn as a whole has none, and goes by its place.
 */
export function groupBlocks(items: readonly MarkedItem[], body: number, headings: readonly number[]): TagBlock[] {
  const typeOf = (size: number, isBold = false) => {
    if (size < (isBold ? BOLD_HEADING : HEADING) * body - 0.01) return 'P';
    const rank = headings.findIndex(heading => Math.abs(heading - size) <= 0.05 * size);
    return rank < 0 ? 'P' : ((['H1', 'H2'] as const)[rank] ?? 'H3');
  };
  const goesOn = (group: Group, item: MarkedItem) =>
    typeOf(group[0].size, group[0].bold) === typeOf(item.size, item.bold) && isNextLine(group, item, body);
  /** The name of what is written beside it is no heading. Text that began higher is another column. */
  const hasNeighbour = (group: Group) =>
    groups.some(
      other =>
        other !== group &&
        other.some(
          item =>
            item.kind === 'text' &&
            group.some(({ y }) => Math.abs(y - item.y) < 0.3 * item.size) &&
            !other.some(({ y }) => y > item.y + 0.5 * item.size),
        ),
    );
  const groups: Group[] = [];
  const numbered = new Map<number | undefined, Group>();
  /** What a text without a number may go on with. */
  let open: Group | undefined;
  for (const item of items) {
    const block = item.kind === 'text' ? item.block : undefined;
    const isLoose = item.kind === 'text' && block === undefined;
    let group = isLoose ? open && goesOn(open, item) && open : numbered.get(block);
    if (group) group.push(item);
    else {
      group = [item];
      groups.push(group);
      if (block !== undefined) numbered.set(block, group);
    }
    open = isLoose ? group : undefined;
  }
  return inPlace(groups).map(items => {
    const letters = items.reduce((sum, { chars }) => sum + chars, 0);
    const canBeHeading = letters > 0 && letters <= LONGEST_HEADING && !items.some(item => item.leads);
    if (items[0].kind === 'figure') return { type: 'Figure', items };
    const size = mainSize(items);
    const isBold = canBeHeading && items.every(item => item.bold) && typeOf(size) === 'P' && !hasNeighbour(items);
    return { type: canBeHeading ? typeOf(size, isBold) : 'P', items };
  });
}

/** Some programs draw the pictures of a page before its text: each is read after the paragraph above it. */
function inPlace(groups: readonly Group[]): readonly Group[] {
  const first = groups.findIndex(([{ kind }]) => kind === 'text');
  const [pictures, texts] = [groups.slice(0, Math.max(0, first)), groups.slice(Math.max(0, first))];
  const bottomOf = (group: Group) => Math.min(...group.map(({ y }) => y));
  const above = new Map(
    pictures.map(picture => {
      const [left, , right, top] = picture[0].bbox ?? [0, 0, 0, Infinity];
      const isAbove = (text: Group) =>
        text[0].kind === 'text' && text[0].x > left - INDENT && text[0].x < right && bottomOf(text) > top;
      return [picture, texts.filter(isAbove).toSorted((a, b) => bottomOf(a) - bottomOf(b))[0]];
    }),
  );
  const below = (text?: Group) => pictures.filter(picture => above.get(picture) === text);
  return [...below(), ...texts.flatMap(text => [text, ...below(text)])];
}

/** A paragraph may begin with a large letter. */
const mainSize = (group: Group) =>
  group.length === 1 ? group[0].size : (heaviest(group.map(({ size, chars }) => [size, chars])) ?? 0);

function isNextLine(group: Group, item: MarkedItem, body: number) {
  const before = group[0].size || body;
  const size = item.size || before;
  const gap = (group.at(-1) ?? item).y - item.y;
  return Math.abs(before - size) <= 0.15 * Math.max(before, size) && gap >= -0.5 * size && gap <= 2 * size;
}

/** The texts and figures of a list, by its items. */
export function listItems(content: readonly MarkedItem[], body: number): MarkedItem[][] {
  const texts = content.filter(item => item.kind === 'text');
  const left = texts.reduce((least, { x }) => Math.min(least, x), Infinity);
  const groups: MarkedItem[][] = [];
  let line: number | undefined;
  for (const item of content) {
    const size = item.size || body;
    const isNewLine = item.kind === 'text' && (line === undefined || Math.abs(item.y - line) > 0.5 * size);
    if (item.kind === 'text') line = item.y;
    const group = groups.at(-1);
    if (group && !(isNewLine && item.x <= left + 0.8 * size)) group.push(item);
    else groups.push([item]);
  }
  return groups;
}
