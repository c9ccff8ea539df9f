// How the text of an open paragraph is broken into lines: what is printed stays where it is as far as it is the same.

import { dot } from '../../../core/geometry/geometry';
import { isResizing } from '../../../core/text/edits/letters/resizing';
import { FILLED, GROW, SHRINK } from '../../../core/text/edits/lines/filledLines';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { WrittenLine } from '../../../core/text/edits/writtenLines';
import { flowingPart, isParted } from '../../../core/text/hyphens/partedWords';
import { flowingAround } from '../../../core/text/lines/flow';
import { afterMark } from '../../../core/text/lines/listItems';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import type { ScanInfo } from '../../../core/text/scans/scanInfo';
import { commonEnds } from '../../../core/textStyle/textSpans';
import { directionsOf } from './textPlace';

/** A part of the text: a line as it is printed, or all that has to be laid out anew. */
export interface TextRow {
  start: number;
  end: number;
  printed?: WrittenLine;
}

export function printedLines(block: TextBlock): WrittenLine[] {
  const { along, down } = directionsOf(block);
  const tops = block.lines.map(({ origin }) => dot(origin, down));
  const lefts = block.lines.map(({ origin }) => dot(origin, along));
  const left = Math.min(...lefts);
  let at = 0;
  return block.lines.map(({ text, width, itemIndent }, index) => {
    const start = at;
    const part = flowingPart(text, block.flowText, start);
    const hyphen = isParted(text, block.flowText, start);
    at += part.length;
    // Lines are joined by a space, unless there was one already, or parted.
    const joint = block.flowText.charAt(at);
    if (joint === '\n' || (!hyphen && /\s/.test(joint) && !text.endsWith(' '))) at++;
    return {
      start,
      left: (lefts[index] ?? left) - left,
      width,
      hyphen,
      itemIndent,
      down: (tops[index] ?? 0) - (tops[0] ?? 0),
    };
  });
}

/** The mark with which a line begins as an item of a list: up to where it goes, and how much wider the space after it is. */
export function markOf(
  { itemIndent }: WrittenLine,
  text: string,
  [start, end]: readonly [number, number],
  widthOf: (start: number, end: number) => number,
) {
  const length = itemIndent === undefined ? undefined : afterMark([...text.slice(start, end)].map(text => ({ text })));
  if (itemIndent === undefined || length === undefined) return undefined;
  return { end: start + length, gap: itemIndent - widthOf(start, start + length) };
}

type Changes = Pick<TextEdit, 'text' | 'charStyles'>;

const resized = ({ charStyles = [] }: Changes) => charStyles.filter(({ style }) => isResizing(style));

/** How much of a text, at its beginning and at its end, has neither other letters nor wider ones. */
function unchangedEnds(before: Changes, now: Changes): [prefix: number, suffix: number] {
  const later = now.text.length - before.text.length;
  const [prefix, suffix] = later || before.text !== now.text ? commonEnds(before.text, now.text) : wholeOf(now.text);
  const isSame = (at: number, old: number) => at === old || at === old + later;
  const known = resized(before);
  const others = resized(now).filter(
    ({ start, end, style }) =>
      !known.some(
        old => isSame(start, old.start) && isSame(end, old.end) && JSON.stringify(old.style) === JSON.stringify(style),
      ),
  );
  return [
    Math.min(prefix, ...others.map(({ start }) => start)),
    Math.min(suffix, ...others.map(({ end }) => now.text.length - end)),
  ];
}

const wholeOf = ({ length }: string): [number, number] => [length, length];

/** The lines that flow into each other where the text has been changed. */
export function changedLines(block: TextBlock, edit: Changes) {
  const printed = { text: block.flowText };
  const [prefix, suffix] = unchangedEnds(printed, edit);
  const starts = printedLines(block).map(line => line.start);
  return flowingAround(block.flowText, starts, [prefix, block.flowText.length - suffix]);
}

/** The lines that the writer has made of a text, or the page. */
export interface SetText {
  edit: Changes & Pick<TextEdit, 'style' | 'width'>;
  lines: readonly WrittenLine[];
}

/** What an edit says of the paragraph as a whole and how wide its letters are. */
function settingOf({ style = {}, width }: SetText['edit']) {
  const { color, underline, underlineStyle, strike, outline, outlineColor, highlight, ...others } = style;
  const { spaceBefore, spaceAfter, pushed, border, shading, ...setting } = others;
  return JSON.stringify([
    width ?? null,
    Object.entries(setting)
      .filter(([, value]) => value !== undefined)
      .sort(),
  ]);
}

/** What lines the text had last, as far as they tell of those it has now. */
export function linesBefore(block: TextBlock, edit: TextEdit, written: SetText | undefined): SetText | undefined {
  const printed = { edit: { text: block.flowText }, lines: printedLines(block) };
  return [written, printed].find(before => before && settingOf(before.edit) === settingOf(edit));
}

/** Each line stands by itself, and nothing is wrapped. */
function rowsOnScan(
  text: string,
  lines: readonly WrittenLine[],
  { align, lineSpacing }: ScanInfo,
  widthOf: (start: number, end: number) => number,
): TextRow[] {
  const rows = text.match(/.*\n|.+$|^$/g) ?? [];
  let end = 0;
  return rows.map((row, rank) => {
    const start = end;
    end += row.length;
    const below = (lines.at(-1)?.down ?? 0) + (rank - lines.length + 1) * lineSpacing;
    const line = lines[rank] ?? { ...(lines[0] as WrittenLine), start, down: below };
    const width = widthOf(start, start + row.trimEnd().length);
    const indent = { left: 0, center: (line.width - width) / 2, right: line.width - width }[align];
    return { start, end, printed: { ...line, left: line.left + indent, width } };
  });
}

/** Of most fonts, at a size of one point. */
const SPACE = 0.25;

/** `before` has the lines of the text as it was a moment ago. Those of another setting tell nothing of it. */
export function textRows(
  block: TextBlock,
  edit: TextEdit,
  widthOf: (start: number, end: number) => number,
  before = linesBefore(block, edit, undefined),
): TextRow[] {
  const { text, scan, style = {} } = edit;
  if (scan) return rowsOnScan(text, printedLines(block), scan, widthOf);
  if (!before) return [{ start: 0, end: text.length }];
  const { lines } = before;
  const old = before.edit.text;
  const align = style.align ?? block.align;
  const [prefix, suffix] = unchangedEnds(before.edit, edit);
  const later = text.length - old.length;
  const rowOf = (index: number, by = 0): TextRow => {
    const printed = lines[index] as WrittenLine;
    return { start: printed.start + by, end: (lines[index + 1]?.start ?? old.length) + by, printed };
  };
  if (prefix === text.length && text === old) return lines.map((_, index) => rowOf(index));

  const changed = Math.max(
    0,
    lines.findLastIndex(({ start }) => start <= prefix),
  );
  const line = lines[changed] as WrittenLine;
  const { start } = line;
  const next = lines[changed + 1];
  const end = (next?.start ?? old.length) + later;
  const room = line.room ?? Math.max(...lines.map(({ left, width }) => left + width)) - line.left;
  const rowsBefore = lines.slice(0, changed).map((_, index) => rowOf(index));
  const rowsFrom = (first: number) => lines.slice(first).map((_, index) => rowOf(first + index, later));
  const isWithin = (next?.start ?? old.length) >= old.length - suffix;
  const isInColumns = (style.columns ?? 1) > 1;
  if (!isWithin || !(isInColumns || staysFull())) {
    const starts = lines.map(line => line.start);
    const { after } = flowingAround(old, starts, [prefix, old.length - suffix]);
    return [...rowsBefore, { start, end: (lines[after]?.start ?? old.length) + later }, ...rowsFrom(after)];
  }
  const printed = { ...line };
  if (align !== 'justify' || !next || text.charAt(end - 1) === '\n') {
    printed.width = naturalWidth();
    printed.left += (line.width - printed.width) * ({ center: 0.5, right: 1 }[align as string] ?? 0);
  }
  return [...rowsBefore, { start, end, printed }, ...rowsFrom(changed + 1)];

  function naturalWidth() {
    const letters = start + text.slice(start, end).trimEnd().length;
    return widthOf(start, letters) + (markOf(line, text, [start, letters], widthOf)?.gap ?? 0);
  }

  /** The next line can begin where it did. */
  function staysFull() {
    const shown = text.slice(start, end).trimEnd();
    if (/\p{Cc}/u.test(shown)) return false;
    const natural = naturalWidth();
    // Only the writer knows how far the last line reaches.
    if (!next) return line.room !== undefined && natural <= room;
    if (text.charAt(end - 1) === '\n') return natural <= room;
    const spaces = (shown.match(/ /g)?.length ?? 0) * SPACE * block.fontSize;
    if (align === 'justify') return natural - SHRINK * spaces <= room && natural + GROW * spaces >= room;
    return natural <= room && natural >= FILLED * room;
  }
}
