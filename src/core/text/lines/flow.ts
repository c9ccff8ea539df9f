import type { Rgb } from '../../geometry/color';
import { dot, vectorBetween } from '../../geometry/geometry';
import type { StandardFamily } from '../../pdfFonts/standardFonts';
import { isBold } from '../fragmentStyle';
import { endsInHalf, isNumberParted } from '../hyphens/partedWords';
import { isSoftHyphen } from '../hyphens/softHyphen';
import type { FragmentStyle, TextCell } from '../pageText';
import type { FragmentLine } from './buildLines';
import { isBlank } from './cells';
import { lineWraps } from './lineWraps';
import { PageLines } from './pageLines';

/** A block's text as its author typed it: without the line ends and hyphens that only the layout made. */
export interface TextFlow {
  text: string;
  /** For each unit of the text; null for a line break. */
  styles: (FragmentStyle | null)[];
  /** Where each line begins in the text. */
  starts: number[];
  /** The text of each line as it stands. */
  lines: string[];
}

/** How text looks, in the terms of the text editor. */
export interface TextLook {
  fontName: string;
  family: StandardFamily;
  bold: boolean;
  italic: boolean;
  color: Rgb;
}

export interface BlockSpan extends TextLook {
  start: number;
  /** Just after its last unit. */
  end: number;
  size: number;
  /** Names the font among those of the page: some have all the same `fontName`. */
  fontKey: string;
  /** As its font does. */
  joinsLetters: boolean;
  /** How far its letters stand above the line, in points. */
  rise?: number;
  /** The page draws a line there. */
  underline?: true;
  strike?: true;
}

/**
 * `page` knows all lines of the page. Where nothing tells that a text flows on, the lines stay apart: a correction then
 * changes the one that it is made in.
 */
export function flowOf(lines: readonly FragmentLine[], page = new PageLines(lines)): TextFlow {
  const texts = lines.map(line => page.textOf(line));
  const flow: TextFlow = { text: '', styles: [], starts: [], lines: texts };
  const wraps = lineWraps(lines, texts, page);
  for (const [index, line] of lines.entries()) {
    const [textBefore = '', text = ''] = [texts[index - 1], texts[index]];
    if (index > 0) {
      if (!wraps[index]) append(flow, '\n', null);
      else if (endsInHalf(textBefore)) {
        const isSoft = endsSoftly(lines[index - 1] as FragmentLine);
        joinHalves(flow, isSoft ? '' : page.partedWords.jointOf(flow.text, text));
      } else if (!flow.text.endsWith(' ') && !isNumberParted(textBefore, text))
        append(flow, ' ', flow.styles.at(-1) ?? null);
    }
    flow.starts.push(flow.text.length);
    flow.text += text;
    for (const cell of line.cells) describeUnits(flow, cell.text.length, cell.run.style);
  }
  return flow;
}

/** The lines that flow into each other around a part of the text: from the first of them up to the one after them. */
export function flowingAround(text: string, starts: readonly number[], [from, to]: readonly [number, number]) {
  const isEnded = (start: number) => start === 0 || text.charAt(start - 1) === '\n';
  const first = starts.findLastIndex(start => start <= from && isEnded(start));
  const after = starts.findIndex((start, index) => index > first && start > to && isEnded(start));
  return { first: Math.max(0, first), after: after < 0 ? starts.length : after };
}

function append(flow: TextFlow, text: string, style: FragmentStyle | null) {
  flow.text += text;
  describeUnits(flow, text.length, style);
}

function describeUnits(flow: TextFlow, count: number, style: FragmentStyle | null) {
  for (let unit = 0; unit < count; unit++) flow.styles.push(style);
}

function endsSoftly({ cells }: FragmentLine) {
  const last = cells.findLast(({ text }) => !isBlank(text));
  return last !== undefined && isSoftHyphen(last);
}

/** The hyphen gives way to what belongs there. */
function joinHalves(flow: TextFlow, joint: string) {
  const end = flow.text.search(/[-\u2010]\s*$/);
  const style = flow.styles[end] ?? null;
  flow.text = flow.text.slice(0, end);
  flow.styles.length = end;
  append(flow, joint, style);
}

/**
 * How far a smaller glyph stands above the line's baseline, as the raised letters of "1er" do; else 0. `byPen` leaves out the
 * text rise, which is a part of its style.
 */
export function riseOf({ glyph, run }: TextCell, line: FragmentLine, byPen = false): number {
  const { n, fs } = line.style;
  if (!glyph || run.style.fs > 0.9 * fs) return 0;
  const textRise = ({ ts, size, fs }: FragmentStyle) => (size && !byPen ? (ts * fs) / size : 0);
  const rise = dot(vectorBetween(line.origin, glyph.origin), n) + textRise(run.style) - textRise(line.style);
  return Math.abs(rise) > 0.08 * fs && Math.abs(rise) < 0.7 * fs ? rise : 0;
}

export const lookOf = (style: FragmentStyle): TextLook => ({
  fontName: style.font.baseFont,
  family: style.font.family,
  bold: isBold(style),
  italic: style.font.italic,
  color: style.fill.rgb,
});

/** Each operation has a style of its own, so neighbouring spans may look alike. */
export function spansOf({ styles }: TextFlow, lines: readonly FragmentLine[]): BlockSpan[] {
  const rises = new Map<FragmentStyle, number>();
  for (const line of lines) for (const cell of line.cells) rises.set(cell.run.style, riseOf(cell, line));
  const spans: BlockSpan[] = [];
  for (let start = 0, end = 0; start < styles.length; start = end) {
    const style = styles[start];
    while (end < styles.length && styles[end] === style) end++;
    if (!style) continue;
    const { fs: size, fontKey, font } = style;
    const rise = rises.get(style);
    spans.push({ start, end, ...lookOf(style), size, fontKey, joinsLetters: font.joinsLetters, ...(rise && { rise }) });
  }
  return spans;
}
