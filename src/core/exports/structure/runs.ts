import type { DocxLine, DocxSegment, WebLink } from '../pages/exportPage';
import { sameLook } from '../pages/segments';
import { isPale } from '../pages/windowsLook';
import type { BodySegment } from './decorateLines';
import type { StyledRun } from './exportStructure';
import { BREAK, JOINT } from './hyphens';

/** Pale text keeps its colour on a shade only. */
export function segmentRuns(line: DocxLine, segment: DocxSegment, onShade: boolean): StyledRun[] {
  const pieces = segment.pieces?.length ? segment.pieces : [{ text: segment.text }];
  const runs = pieces.map((piece): StyledRun => {
    const {
      font = line.font,
      color = line.color,
      bold,
      italic,
      script,
      size,
      spacing,
      note,
    } = piece as Partial<StyledRun>;
    // A line is bold when most of it is: its pieces say it themselves.
    const isBold = bold ?? (segment.pieces ? false : line.bold);
    const isItalic = italic ?? (segment.pieces ? false : line.italic);
    return {
      text: piece.text,
      ...(font && { font }),
      ...(isBold && { bold: true }),
      ...(isItalic && { italic: true }),
      ...(script && { script }),
      ...(note && { note }),
      ...(size && { size }),
      ...(spacing && { spacing }),
      ...(color && (onShade || !isPale(color)) && { color }),
    };
  });
  return (segment as BodySegment).links?.reduce((linked, link) => linkRuns(linked, segment, link), runs) ?? runs;
}

/** `between` parts the stretches of the line. */
export function lineRuns(line: DocxLine, onShade: boolean, between = ' '): StyledRun[] {
  const runs: StyledRun[] = [];
  for (const segment of line.segments) {
    appendText(runs, between);
    runs.push(...segmentRuns(line, segment, onShade));
  }
  return runs;
}

/**
 * The text of a following line. A word that was parted at the end of the line has a joint there for `settleHyphens`, as
 * has one that `isFull` tells to have filled it.
 */
export function joinRuns(runs: StyledRun[], next: readonly StyledRun[], isFull = false): void {
  const last = runs.at(-1);
  if (last && /\p{L}[-\u00ad\u2010]$/u.test(last.text) && /^\p{L}/u.test(next[0]?.text ?? '')) {
    // Some fonts call any hyphen a soft one.
    runs[runs.length - 1] = { ...last, text: `${last.text.slice(0, -1)}${JOINT}` };
  } else if (!last || !/\S[-\u2010]$/.test(last.text)) {
    appendText(runs, isFull ? BREAK : ' ');
  }
  runs.push(...next);
}

function appendText(runs: StyledRun[], text: string) {
  const last = runs.at(-1);
  // What leads to a note is written as its sign alone.
  if (last?.note) runs.push({ ...last, text, note: undefined, script: undefined });
  else if (last) runs[runs.length - 1] = { ...last, text: last.text + text };
}

export const textOf = (runs: readonly StyledRun[]) => runs.map(({ text }) => text).join('');

/** Without as many characters at the beginning. */
export function dropStart(runs: readonly StyledRun[], length: number): StyledRun[] {
  return runs.flatMap(run => {
    const dropped = Math.min(length, run.text.length);
    length -= dropped;
    return dropped < run.text.length ? [{ ...run, text: run.text.slice(dropped) }] : [];
  });
}

/** As many characters of the beginning. */
export function keepStart(runs: readonly StyledRun[], length: number): StyledRun[] {
  return runs.flatMap(run => {
    const text = run.text.slice(0, length);
    length -= text.length;
    return text ? [{ ...run, text }] : [];
  });
}

/** The words that lie in the link, most of each. */
function linkRuns(runs: readonly StyledRun[], { x, width }: DocxSegment, { rect, url }: WebLink): StyledRun[] {
  const words = runs.flatMap(run => Array.from(run.text.matchAll(/\s+|\S+/g), ([text]) => ({ ...run, text })));
  const total = words.reduce((sum, { text }) => sum + widthOf(text), 0) || 1;
  const linked: StyledRun[] = [];
  let at = x;
  for (const word of words) {
    const wide = (widthOf(word.text) / total) * width;
    const middle = at + wide / 2;
    at += wide;
    const isLinked = middle > rect[0] && middle < rect[2];
    const run = isLinked ? { ...word, link: url } : word;
    const last = linked.at(-1);
    if (last && last.link === run.link && last.note === run.note && sameLook(last, run))
      linked[linked.length - 1] = { ...last, text: last.text + run.text };
    else linked.push(run);
  }
  return linked;
}

/** With the space after it. */
export function firstWordWidth({ text, width }: DocxSegment): number {
  const [word = text] = text.split(' ');
  return (widthOf(`${word} `) / (widthOf(text) || 1)) * width;
}

const WIDTHS: readonly (readonly [RegExp, number])[] = [
  [/[ iljtfrI.,;:'’!|()[\]-]/, 0.55],
  [/[mwMW@%—…]/, 1.6],
  [/\p{Lu}/u, 1.3],
];

/** Asked for each letter of a document. */
const knownWidths = new Map<string, number>();

/** About, in letters of usual width. */
export function widthOf(text: string): number {
  let width = 0;
  for (const letter of text) {
    let own = knownWidths.get(letter);
    if (own === undefined) {
      own = WIDTHS.find(([pattern]) => pattern.test(letter))?.[1] ?? 1;
      knownWidths.set(letter, own);
    }
    width += own;
  }
  return width;
}
