import type { Rgb } from '../document/color';
import { dot, vectorBetween } from '../document/geometry';
import type { StandardFamily } from '../pdfFonts/standardFonts';
import { type FragmentLine, firstWordWidth } from './buildLines';
import { isBlank, lineText } from './cells';
import { isBold } from './fragmentStyle';
import { beginsAnew, endsSentence, PageLines, stretchOf } from './pageLines';
import type { FragmentStyle, TextCell } from './pageText';

/** A block's text as its author typed it: without the line ends and hyphens that only the layout made. */
export interface TextFlow {
  text: string;
  /** For each unit of the text; null for a line break. */
  styles: (FragmentStyle | null)[];
  /** For each unit, how far it is raised as a superscript or lowered as a subscript. */
  rises: number[];
  /** Where each line begins in the text. */
  starts: number[];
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
}

/** A line of a table of contents: dots, then a page number. */
const LEADER = /\.{4}\s*\S{0,6}$/;
/** Symbol fonts have their signs in the private range, and some lists have an "o" for a bullet. */
export const LIST_ITEM = /^\s*(?:[•\-–—*▪●◦○■□◆❖❑❒◻➢➔✓✗☑☒]|[\ue000-\uf8ff]\s|o\s+(?=\p{Lu})|\d+[.)]?\s|[a-z][.)]\s)/u;

/** Lines of an address, a signature or a short list: each begins anew, and none is as long as those of a text. */
const ADDRESS_WIDTH = 22;
/** What follows a hyphen that belongs to the word: "peut-être", "celui-ci". No syllable looks like these. */
const COMPOUND =
  /^(?:être|vous|ci|là|mêmes?|moi|toi|lui|elles?|ils?|on|ce|à-dire|dessus|dessous|delà|devant)(?!\p{L})/u;
/** After the hyphen of "Vor- und Nachteile". */
const OTHER_WORD = /^(?:und|oder|bzw|et|ou|and|or|y|o)(?!\p{L})/u;

/**
 * `page` knows all lines of the page. Where nothing tells that a text flows on, the lines stay apart: a correction then
 * changes the one that it is made in.
 */
export function flowOf(lines: readonly FragmentLine[], page = new PageLines(lines)): TextFlow {
  const flow: TextFlow = { text: '', styles: [], rises: [], starts: [] };
  const texts = lines.map(line => lineText(line.cells));
  const wraps = wrapsOf(lines, texts, page);
  for (const [index, line] of lines.entries()) {
    const [textBefore = '', text = ''] = [texts[index - 1], texts[index]];
    if (index > 0) {
      if (!wraps[index]) append(flow, '\n', null, 0);
      else if (/\p{L}-$/u.test(textBefore) && !OTHER_WORD.test(text)) {
        if (/^\p{Ll}/u.test(text) && !COMPOUND.test(text)) removeLast(flow);
      } else if (!flow.text.endsWith(' ')) append(flow, ' ', flow.styles.at(-1) ?? null, 0);
    }
    flow.starts.push(flow.text.length);
    flow.text += text;
    for (const cell of line.cells) describeUnits(flow, cell.text.length, cell.run.style, riseOf(cell, line));
  }
  return flow;
}

/** For each line, whether the text of the one before it flows on there. */
function wrapsOf(lines: readonly FragmentLine[], texts: readonly string[], page: PageLines): boolean[] {
  const edges = lines.map(line => stretchOf(line, (lines[0] as FragmentLine).style));
  const [from, to] = [Math.min(...edges.map(edge => edge.from)), Math.max(...edges.map(edge => edge.to))];
  const isAddress =
    lines.length > 1 && to - from < ADDRESS_WIDTH * (lines[0]?.style.fs ?? 0) && texts.slice(1).every(beginsAnew);
  const goesOn = texts.map((text, index) => index > 0 && !beginsAnew(text));

  /** As far as the paragraph itself tells: had the next word found its place, it would stand there. */
  const couldWrap = lines.map((line, index) => {
    const [before, textBefore = '', text = ''] = [lines[index - 1], texts[index - 1], texts[index]];
    if (!before || isBlank(textBefore) || isBlank(text)) return false;
    // A date may be parted too: "le / 3 juin".
    const isItem = LIST_ITEM.test(text) && (!/^\s*\d+\s/.test(text) || endsSentence(textBefore));
    if (isItem || LEADER.test(textBefore.trimEnd())) return false;
    const end = (edges[index - 1]?.to ?? 0) + 0.3 * before.style.fs + firstWordWidth(line);
    return end > to - 0.02 * (to - from) || page.isFlush(before);
  });
  // In a narrow frame, each line ends where it must, and most in the middle of a sentence.
  const inSentence = goesOn.filter((goes, index) => goes && couldWrap[index]).length;
  const isText = inSentence > 1 && goesOn.every((goes, index) => !goes || couldWrap[index]);
  const isNarrowText = isText && !texts.slice(0, -1).every(text => /[,;]\s*$/.test(text));

  return lines.map((line, index) => {
    const [before, textBefore = ''] = [lines[index - 1], texts[index - 1]];
    if (!before || !couldWrap[index]) return false;
    if (/\p{L}-$/u.test(textBefore)) return true;
    if (isAddress) return false;
    const tagged = page.tagged(before, line);
    const [isFull, isFlush] = [page.isFull(before, line), page.isFlush(before)];
    if (goesOn[index]) return isFull || isFlush || (tagged !== 'apart' && (isNarrowText || tagged === 'together'));
    if (tagged === 'apart') return false;
    if (isFlush) return true;
    const isEnded = endsSentence(textBefore) && (tagged === 'perhapsApart' || inSentence === 0);
    return (isFull || isNarrowText) && !isEnded;
  });
}

/** The lines that flow into each other around a part of the text: from the first of them up to the one after them. */
export function flowingAround(text: string, starts: readonly number[], [from, to]: readonly [number, number]) {
  const isEnded = (start: number) => start === 0 || text.charAt(start - 1) === '\n';
  const first = starts.findLastIndex(start => start <= from && isEnded(start));
  const after = starts.findIndex((start, index) => index > first && start > to && isEnded(start));
  return { first: Math.max(0, first), after: after < 0 ? starts.length : after };
}

function append(flow: TextFlow, text: string, style: FragmentStyle | null, rise: number) {
  flow.text += text;
  describeUnits(flow, text.length, style, rise);
}

function describeUnits(flow: TextFlow, count: number, style: FragmentStyle | null, rise: number) {
  for (let unit = 0; unit < count; unit++) {
    flow.styles.push(style);
    flow.rises.push(rise);
  }
}

function removeLast(flow: TextFlow) {
  flow.text = flow.text.slice(0, -1);
  flow.styles.pop();
  flow.rises.pop();
}

/** How far a smaller glyph stands above the line's baseline, as the raised letters of "1er" do; else 0. */
export function riseOf({ glyph, run }: TextCell, line: FragmentLine): number {
  const { n, fs } = line.style;
  if (!glyph || run.style.fs > 0.9 * fs) return 0;
  const rise = dot(vectorBetween(line.origin, glyph.origin), n);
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
export function spansOf({ styles }: TextFlow): BlockSpan[] {
  const spans: BlockSpan[] = [];
  for (let start = 0, end = 0; start < styles.length; start = end) {
    const style = styles[start];
    while (end < styles.length && styles[end] === style) end++;
    if (style) spans.push({ start, end, ...lookOf(style), size: style.fs, fontKey: style.fontKey });
  }
  return spans;
}
