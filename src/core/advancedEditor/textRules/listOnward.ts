// How the rest of a list counts on, also on further pages, once one of its texts has got more items, or fewer.
import { type Count, countedBy, countsOf, ITEM, linesOf, type Replaced } from './countedItems';

/** How the numbers of a list are printed in a paragraph. */
export interface MarkLook {
  left: number;
  size: number;
  bold: boolean;
}

export interface ListText {
  text: string;
  /** Its index among those of the document. */
  page: number;
  lookOf(kind: ListKind): MarkLook;
  /** Another text begins beside it: its number may name the row of a table. */
  isInRow?: boolean;
}

/** "1." and "1)" count different lists. */
export interface ListKind extends Pick<Count, 'write'> {
  sign: string;
}

interface Item {
  number: number;
  start: number;
  /** After its number. */
  end: number;
}

/** How many items a text has got, or lost. */
interface ListChange extends ListKind {
  first: number;
  /** Before. */
  count: number;
  by: number;
}

/** What of a text tells how many items it has: the same while other letters are typed. */
export const marksAlone = (text: string) =>
  linesOf(text)
    .map(line => (countedBy(line) ? ITEM.exec(line)?.[0] : line.trim() && '…'))
    .join('\n');

export function itemsIn(text: string, { write, sign }: ListKind): Item[] {
  let next = 0;
  return linesOf(text).flatMap(line => {
    const mark = countedBy(line);
    const start = next + line.indexOf(mark ?? '');
    next += line.length + 1;
    const end = start + (mark?.length ?? 0);
    const count = mark && text.charAt(end) === sign && countsOf(mark).find(count => count.write === write);
    return count ? { number: count.number, start, end } : [];
  });
}

/** "i)" may count in two ways. */
const kindsIn = (text: string): ListKind[] =>
  linesOf(text).flatMap(line => {
    const mark = countedBy(line);
    return mark
      ? countsOf(mark).map(({ write }) => ({ write, sign: line.charAt(line.indexOf(mark) + mark.length) }))
      : [];
  });

const followEachOther = (items: readonly Item[]) =>
  items.every(({ number }, index) => number === (items[0] as Item).number + index);

const lineCount = (text: string) => linesOf(text).filter(line => line.trim()).length;

/** Not where the user has only written another number, or has taken that of a text which stays. */
export function listChanges(before: string, after: string): ListChange[] {
  const lines = Math.sign(lineCount(after) - lineCount(before));
  if (!lines) return [];
  return kindsIn(`${before}\n${after}`).flatMap(kind => {
    const [old, now] = [itemsIn(before, kind), itemsIn(after, kind)];
    const by = now.length - old.length;
    const first = (old[0] ?? now[0])?.number ?? 0;
    const goesOn = now[0] ? now[0].number === first : !after.trim();
    const isClear = Math.sign(by) === lines && goesOn && followEachOther(old) && followEachOther(now);
    return isClear ? { ...kind, first, count: old.length, by } : [];
  });
}

interface OpenList extends MarkLook {
  /** Of its last item so far. */
  number: number;
}

const looksLike = (a: MarkLook, b: MarkLook) => a.bold === b.bold && Math.abs(a.size - b.size) < 0.4;
const isLevel = (a: MarkLook, b: MarkLook) => Math.abs(a.left - b.left) < 2;
const isBeside = (a: MarkLook, b: MarkLook) => looksLike(a, b) && isLevel(a, b);

/** Tells to which list each item belongs, in the order of the texts. */
function listReader(kind: ListKind) {
  let lists: OpenList[] = [];
  /** The last two texts. */
  let above: readonly string[] = [];

  /** Whether an item goes on below: with a list of its own, as "3. Garanties :" may. */
  const hasBegun = (text = '') => itemsIn(text, kind).length > 0 && !/[.,;]\s*$/.test(text);

  /** All that it could belong to are `found`: none where a list begins. */
  function place(look: MarkLook, number: number) {
    const next = lists.filter(list => list.number + 1 === number && looksLike(list, look));
    const level = next.filter(list => isLevel(list, look));
    const found = level.length ? level : next;
    const list = found.at(-1);
    if (list) {
      // What was counted within its last item is over.
      lists = lists.slice(0, lists.indexOf(list) + 1);
      list.number = number;
      return { list, found };
    }
    const isWithin = hasBegun(above[0]) || (/:\s*$/.test(above[0] ?? '') && hasBegun(above[1]));
    const begun = { ...look, number };
    const others = lists.filter(list => number > 1 || isWithin || !isBeside(list, look));
    lists = [...others, begun];
    return { list: begun, found };
  }

  return {
    lists: () => lists,
    place,
    /** What follows stands below this text. */
    pass({ text }: ListText) {
      if (text.trim()) above = [text, ...above.slice(0, 1)];
    },
  };
}

export interface CountedOnward {
  /** The texts that have new numbers, by their places among those below. */
  texts: ReadonlyMap<number, string>;
  /** The mark from which on items have kept their numbers, though they may belong to the list. */
  keptFrom?: string;
  /** Where it may go on below all texts: its next mark as it is, and the last page on which that may be. */
  open?: { next: string; upTo: number };
}

/** In pages: an item may be as long. */
const LONGEST_ITEM = 3;

/**
 * Below a text that has changed, the items of its list get their new numbers, as far as these follow each other. Where
 * others might be meant, all of them stay. `printed` is what the page had in the place of the text.
 */
export function countOnward(
  own: ListText,
  after: string,
  printed: string,
  above: readonly ListText[],
  below: readonly ListText[],
): CountedOnward | undefined {
  const counted = listChanges(own.text, after).flatMap(change => countChange(change, own, printed, above, below) ?? []);
  return counted.find(({ texts, keptFrom }) => texts.size || keptFrom) ?? counted.find(({ open }) => open);
}

function countChange(
  change: ListChange,
  own: ListText,
  printed: string,
  above: readonly ListText[],
  below: readonly ListText[],
): CountedOnward | undefined {
  const { write, sign, first, count, by } = change;
  const reader = listReader(change);
  for (const text of above) {
    for (const { number } of itemsIn(text.text, change)) reader.place(text.lookOf(change), number);
    reader.pass(text);
  }
  const beside = reader.lists();
  const look = own.lookOf(change);
  const placed = itemsIn(own.text, change).map(({ number }) => reader.place(look, number));
  reader.pass(own);
  // Where its number didn't follow those above, the rest may be right without it.
  if (by < 0 && first > 1 && !placed[0]?.found.length && beside.some(list => isBeside(list, look))) return undefined;
  const isBack = !own.text.trim() && itemsIn(printed, change)[0]?.number === first;
  const ours = count
    ? placed.at(-1)?.list
    : (beside.findLast(({ number }) => number === first - 1) ??
      (isBack ? reader.place(look, first - 1).list : undefined));
  if (!ours) return undefined;

  const texts = new Map<number, string>();
  const markOf = (number: number) => `${write(number)}${sign}`;
  const kept = { texts: new Map(), keptFrom: markOf(first + count) };
  let page = own.page;
  for (const [index, text] of below.entries()) {
    if (text.page > page + LONGEST_ITEM) return { texts };
    const changed: Replaced[] = [];
    for (const { number, start, end } of itemsIn(text.text, change)) {
      const last = ours.number;
      const { list, found } = reader.place(text.lookOf(change), number);
      if (found.includes(ours) && (found.length > 1 || (by < 0 && own.isInRow))) return kept;
      if (list === ours) changed.push({ start, end, added: write(number + by) });
      // One of these may be another's. On a later page, it is.
      else if (
        !found.length &&
        number > 1 &&
        number <= last + Math.max(0, by) &&
        text.page === page &&
        isBeside(ours, text.lookOf(change))
      )
        return kept;
    }
    // "6.1" would stay below "7.".
    const part = `${write(ours.number)}.`;
    if (linesOf(text.text).some(line => line.trim().startsWith(part) && /^\d/.test(line.trim().slice(part.length))))
      return kept;
    if (changed.length) {
      page = text.page;
      const write = (text: string, { start, end, added }: Replaced) => text.slice(0, start) + added + text.slice(end);
      texts.set(index, changed.reduceRight(write, text.text));
    }
    reader.pass(text);
    if (!reader.lists().includes(ours)) return { texts };
  }
  return { texts, open: { next: markOf(ours.number + 1), upTo: page + LONGEST_ITEM } };
}
