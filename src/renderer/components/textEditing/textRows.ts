// How the text of an open paragraph is broken into lines: what is printed stays where it is as far as it is the same.

import { isMoveOnlyStyle } from '../../../core/addedObjects/editStyle';
import { commonEnds } from '../../../core/addedObjects/textSpans';
import { dot } from '../../../core/document/geometry';
import { FILLED, GROW, SHRINK } from '../../../core/text/edits/filledLines';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import { flowingAround } from '../../../core/text/flow';
import type { ScanInfo } from '../../../core/text/scans/scanInfo';
import type { TextBlock } from '../../../core/text/textBlocks';
import { directionsOf } from './textPlace';

export interface PrintedLine {
  /** Where it begins in the running text. */
  start: number;
  /** From the left of the paragraph, in points. */
  left: number;
  width: number;
  /** A word is parted at its end. */
  hyphen: boolean;
}

/** A part of the text: a line as it is printed, or all that has to be laid out anew. */
export interface TextRow {
  start: number;
  end: number;
  printed?: PrintedLine;
}

export function printedLines(block: TextBlock): PrintedLine[] {
  const { along } = directionsOf(block);
  const lefts = block.lines.map(({ origin }) => dot(origin, along));
  const left = Math.min(...lefts);
  let at = 0;
  return block.lines.map(({ text, width }, index) => {
    const start = at;
    const hyphen = text.endsWith('-') && !block.flowText.startsWith(text, start);
    at += text.length - Number(hyphen);
    // Lines are joined by a space, unless there was one already, or parted.
    const joint = block.flowText.charAt(at);
    if (joint === '\n' || (!hyphen && /\s/.test(joint) && !text.endsWith(' '))) at++;
    return { start, left: (lefts[index] ?? left) - left, width, hyphen };
  });
}

/** Those that flow into each other where the text has been changed. */
export function changedLines(block: TextBlock, text: string) {
  const [prefix, suffix] = commonEnds(block.flowText, text);
  const starts = printedLines(block).map(line => line.start);
  return flowingAround(block.flowText, starts, [prefix, block.flowText.length - suffix]);
}

/** Each line stands by itself, and nothing is wrapped. */
function rowsOnScan(
  text: string,
  lines: readonly PrintedLine[],
  align: ScanInfo['align'],
  widthOf: (start: number, end: number) => number,
): TextRow[] {
  const rows = text.match(/.*\n|.+$|^$/g) ?? [];
  let end = 0;
  return rows.map((row, rank) => {
    const start = end;
    end += row.length;
    const line = lines[rank] ?? { ...(lines[0] as PrintedLine), start };
    const width = widthOf(start, start + row.trimEnd().length);
    const indent = { left: 0, center: (line.width - width) / 2, right: line.width - width }[align];
    return { start, end, printed: { ...line, left: line.left + indent, width } };
  });
}

/** Of most fonts, at a size of one point. */
const SPACE = 0.25;

export function textRows(
  block: TextBlock,
  { text, style, width, scan }: TextEdit,
  widthOf: (start: number, end: number) => number,
): TextRow[] {
  const lines = printedLines(block);
  if (scan) return rowsOnScan(text, lines, scan.align, widthOf);
  const isRelaid = !isMoveOnlyStyle(style) || width !== undefined;
  const [prefix, suffix] = commonEnds(block.flowText, text);
  const isSame = text === block.flowText;
  const delta = text.length - block.flowText.length;
  const rowOf = (index: number, by = 0): TextRow => {
    const printed = lines[index] as PrintedLine;
    return { start: printed.start + by, end: (lines[index + 1]?.start ?? block.flowText.length) + by, printed };
  };
  if (isRelaid) return [{ start: 0, end: text.length }];
  if (isSame) return lines.map((_, index) => rowOf(index));

  const changed = Math.max(
    0,
    lines.findLastIndex(({ start }) => start <= prefix),
  );
  const before = lines.slice(0, changed).map((_, index) => rowOf(index));
  const { start } = lines[changed] as PrintedLine;
  const next = lines[changed + 1];
  const limit = Math.max(...lines.map(({ left, width }) => left + width)) - (lines[changed]?.left ?? 0);
  const rowsFrom = (first: number) => lines.slice(first).map((_, index) => rowOf(first + index, delta));
  if (!next || next.start < block.flowText.length - suffix || !staysFull(start, next.start + delta)) {
    const { after } = changedLines(block, text);
    return [...before, { start, end: (lines[after]?.start ?? block.flowText.length) + delta }, ...rowsFrom(after)];
  }
  const after = rowsFrom(changed + 1);
  const end = next.start + delta;
  const printed = { ...(lines[changed] as PrintedLine) };
  if (block.align !== 'justify' || text.charAt(end - 1) === '\n')
    printed.width = widthOf(start, start + text.slice(start, end).trimEnd().length);
  return [...before, { start, end, printed }, ...after];

  /** The next line can begin where it did. */
  function staysFull(from: number, to: number) {
    const shown = text.slice(from, to).trimEnd();
    if (shown.includes('\t') || shown.includes('\u000e')) return false;
    if (text.charAt(to - 1) === '\n') return widthOf(from, from + shown.length) <= limit;
    const natural = widthOf(from, from + shown.length);
    const spaces = (shown.match(/ /g)?.length ?? 0) * SPACE * block.fontSize;
    if (block.align === 'justify') return natural - SHRINK * spaces <= limit && natural + GROW * spaces >= limit;
    return natural <= limit && natural >= FILLED * limit;
  }
}
