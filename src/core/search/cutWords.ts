// A cell that is too narrow for a name, a number or an address breaks it anywhere, without a hyphen.
import { dot, vectorBetween } from '../geometry/geometry';
import { helveticaWidth } from '../pdfFonts/helveticaWidth';
import { frameOf, type PageTextItem } from './prepare';

export interface Line {
  items: PageTextItem[];
  text: string;
  /** From where it begins. */
  width: number;
  frame: NonNullable<ReturnType<typeof frameOf>>;
}

/** In shares of the size of its letters: parts of a line, and the lines of a cell, are nearer to each other. */
const [GAP, NEXT] = [0.45, 1.9];
/** In the same shares: no font is exactly as wide as Helvetica. */
const SPARE = 0.15;

const ADDRESS = /@\S+\.\p{L}{2,}$/u;
const WHOLE_ADDRESS = /@\S+\.(?:\p{L}{2}|com|org|net)$/u;

/**
 * The cells with such words, line by line, and each of these words in one. « … » parts two cells. They are told by the order
 * of the items: a cell follows the other. Words behind large initials follow.
 */
export const cutWords = (items: readonly PageTextItem[]): PageTextItem[] => [
  ...cellsOf(items).flatMap(cell => {
    const read = readCell(cell);
    return read.some(({ isCut }) => isCut) ? read : [];
  }),
  ...behindInitials(items),
];

/** In sizes of the letters beside it: an initial is as high as some of their lines. */
const INITIAL = 1.5;

/** A large initial stands on the last of the lines beside it, and the rest of its word in the first. */
function behindInitials(items: readonly PageTextItem[]): PageTextItem[] {
  return items.flatMap(initial => {
    const frame = /^\p{Lu}\s*$/u.test(initial.str) && frameOf(initial);
    const line = frame && items.find(item => /^\p{Ll}/u.test(item.str) && isBeside(item));
    return line
      ? [
          { ...initial, isCut: true },
          { ...line, hasEOL: true },
          { ...line, str: '…', width: 0 },
        ]
      : [];

    function isBeside(item: PageTextItem) {
      const next = frameOf(item);
      if (!frame || !next || frame.height < INITIAL * next.height) return false;
      const step = vectorBetween(frame.origin, next.origin);
      const rise = dot(step, frame.v);
      return rise > 0 && rise < frame.height && Math.abs(dot(step, frame.u) - initial.width) < GAP * next.height;
    }
  });
}

/** Copies of its items, in their order, and « … » behind them. */
export function readCell(cell: readonly Line[]): PageTextItem[] {
  const widest = Math.max(...cell.map(({ width }) => width));
  const hasAddress = cell.some(({ text }) => text.includes('@'));
  const isList = areAlike(cell);
  let word = '';
  const lines = cell.flatMap((line, at) => {
    word += line.text;
    const next = cell[at + 1];
    const isCut =
      !!next &&
      !(isList && /\d/.test(line.text)) &&
      goesOn(line, next, widest, hasAddress) &&
      !isOther(word, next.text);
    if (!isCut) word = '';
    return line.items.map(({ isCut: _, ...item }, rank): PageTextItem => {
      const isLast = rank === line.items.length - 1;
      return { ...item, hasEOL: isLast, ...(isLast && isCut && { isCut }) };
    });
  });
  return [...lines, ...lines.slice(-1).map((last): PageTextItem => ({ ...last, str: '…', width: 0 }))];
}

/** Two figures, or less, may be left of its year. */
const isDate = (text: string, next: string) =>
  /^\d\d?([/.-])\d\d?\1(?:\d\d|\d{4})$/.test(text) && !/^\d\d?$/.test(next.trim());

/** Whether a line has but the beginning of a word, and no room for its next letter. */
function goesOn({ text, width, frame }: Line, next: Line, widest: number, hasAddress: boolean) {
  if ((/\s/.test(text) && !hasPartOfName(text, next.text)) || isDate(text, next.text)) return false;
  // An address may also end its line behind one of its signs.
  if (hasAddress && /[-_@]$/.test(text)) return true;
  const [end, start] = hasAddress ? [/\S$/, /^\S/] : [/[\p{L}\p{M}\p{N}]$/u, /^[\p{L}\p{N}]/u];
  const letter = helveticaWidth(next.text.charAt(0)) / 1000 + SPARE;
  return end.test(text) && start.test(next.text) && width + letter * frame.height >= widest;
}

const [NAME, CAPITALS] = [/(?<=\s)\p{Lu}[\p{L}\p{M}'’-]*$/u, /^[\p{Lu}\p{M}'’-]{2,}$/u];
/** « Le » and « maire » are no « Lemaire ». */
const ARTICLE = /^(?:[dl]es?|la|du|une?|aux?|the|el|l[ao]s|d(?:er|en|em|ie|as))$/i;

/** Behind other words of a line, only a name is taken for one that goes on in the next. */
function hasPartOfName(text: string, next: string) {
  const [part = ''] = NAME.exec(text) ?? [];
  // An address often stands below the name of its owner.
  return (
    !!part &&
    !/^\S*[@\d]/.test(next) &&
    !ARTICLE.test(part) &&
    (CAPITALS.test(part) ? /^\p{Lu}/u : /^\p{Ll}/u).test(next)
  );
}

/** What stands below a whole address is no part of it, unless one letter is left of « .com ». */
const isOther = (word: string, next: string) =>
  (WHOLE_ADDRESS.test(word) && !/^\p{Ll}$/u.test(next)) || (ADDRESS.test(word) && /^[\p{Lu}\d]/u.test(next));

/** Whether figures below each other are alike, as dates and numbers of a list are. */
function areAlike(lines: readonly Line[]) {
  const shapes = lines.flatMap(({ text }) => (/\d/.test(text) ? text.trim().replace(/\d/g, '9') : []));
  return shapes.length > 1 && new Set(shapes).size === 1;
}

/** More lines are a column of text, which goes on in the next one. */
const MOST_LINES = 8;

/** What stands in cells of several lines, each with the cell it is in. */
export const inTallCells = (items: readonly PageTextItem[]) =>
  new Map(
    cellsOf(items).flatMap(cell =>
      cell.length === 1 || cell.length > MOST_LINES
        ? []
        : cell.flatMap(({ items }) => items.map(item => [item, cell] as const)),
    ),
  );

/** What stands first behind a cell of several lines, beside it or in the next row: nothing goes on from there. */
export function behindCells(items: readonly PageTextItem[]): Set<PageTextItem> {
  const cells = cellsOf(items);
  return new Set(
    cells.flatMap((cell, at) => {
      const [[first], last, [next]] = [cell, cell.at(-1), cells[at + 1] ?? []];
      if (!first || !last || !next || cell.length === 1 || cell.length > MOST_LINES) return [];
      const { u, v, origin, height } = last.frame;
      const step = vectorBetween(origin, next.frame.origin);
      const [along, rise] = [dot(step, u), dot(step, v)];
      const top = dot(vectorBetween(origin, first.frame.origin), v);
      const isBeside = along > last.width && rise > 0.5 * height && rise < top + height;
      const isInNextRow = along + next.width < 0 && rise < -0.5 * height;
      return isBeside || isInNextRow ? next.items.slice(0, 1) : [];
    }),
  );
}

/** Lines that follow each other, each right below the one before. */
export function cellsOf(items: readonly PageTextItem[]): Line[][] {
  const cells: Line[][] = [];
  let line: Line | undefined;
  for (const item of items) {
    const frame = item.str && frameOf(item);
    // The engine gives the gap between two cells as a space of its width.
    const isGap = !item.str.trim() && line && item.width > GAP * line.frame.height;
    if (!frame || isGap) continue;
    const step = line && vectorBetween(line.frame.origin, frame.origin);
    const isTurned = !line || dot(line.frame.u, frame.u) < 0.99;
    const along = line && step ? dot(step, line.frame.u) : 0;
    const drop = line && step ? -dot(step, line.frame.v) / line.frame.height : 0;
    const gap = along - (line?.width ?? 0);
    if (line && !isTurned && Math.abs(drop) < 0.5 && Math.abs(gap) < GAP * frame.height) {
      line.items.push(item);
      line.text += item.str;
      line.width = along + item.width;
      continue;
    }
    if (!item.str.trim()) continue;
    const isBelow = line && !isTurned && drop > 0.5 && drop < NEXT && gap < 0 && along + item.width > 0;
    line = { items: [item], text: item.str, width: item.width, frame };
    if (isBelow) cells.at(-1)?.push(line);
    else cells.push([line]);
  }
  return cells;
}
