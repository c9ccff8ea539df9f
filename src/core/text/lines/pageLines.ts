// What the lines of a page tell of one of them: whether it ends where its text had no more room.
import { dot } from '../../geometry/geometry';
import { PartedWords } from '../hyphens/partedWords';
import type { FragmentStyle } from '../pageText';
import type { FragmentLine } from './buildLines';
import { lineText } from './cells';
import { beginsAtRight, extentAsRead } from './linesAsRead';
import { firstWordWidth, inkEnd, lineWidth } from './lineWidth';

/** A line along and across a direction of writing. */
export interface Stretch {
  from: number;
  to: number;
  low: number;
  high: number;
}

export function stretchOf(line: FragmentLine, { u, n }: FragmentStyle): Stretch {
  const { fs, font } = line.style;
  const base = dot(line.origin, n);
  const [from, to] = [dot(line.origin, u), dot(inkEnd(line), u)];
  return { from, to, low: base + (font.descent / 1000) * fs, high: base + (font.ascent / 1000) * fs * 0.8 };
}

/** Seen from where it begins. */
function stretchAsRead(line: FragmentLine, style: FragmentStyle): Stretch {
  const [from, to] = extentAsRead(line, style.u);
  return { ...stretchOf(line, style), from, to };
}

/** In font sizes: such a line is one of a text, though no other reaches as far. */
const LONG = 25;
export const isLong = (line: FragmentLine) => lineWidth(line) > LONG * line.style.fs;
/** By how much the ends of justified lines differ, in points, and how many lines around one are looked at. */
const [FLUSH, NEIGHBOURS] = [0.7, 4];

/** With a capital, a number or an address of the web. */
export const beginsAnew = (text: string) => /^\P{L}*\p{Lu}|^\P{L}*\d|^\s*(?:www\.|\S+@|\w+:\/\/)/u.test(text);
export const endsSentence = (text: string) => /[.:;!?…][)»”"]*\s*$/.test(text);

type Known = Stretch & { text: string };

export class PageLines {
  /** By the direction of their text. */
  private readonly stretches = new Map<string, Known[]>();
  /** Where a line stands among those of its direction, by its first fragment. */
  private readonly ranks = new Map<string, number>();
  /** How many lines have the tag of the one before, and how many another one in the middle of a sentence. */
  private readonly tags = { shared: 0, parted: 0 };
  private readonly texts = new Map<FragmentLine, string>();
  /** What tells the words that were parted at the ends of its lines. */
  readonly partedWords: PartedWords;

  constructor(lines: readonly FragmentLine[]) {
    this.partedWords = new PartedWords(() => lines.map(line => [this.textOf(line)]));
    let before: FragmentLine | undefined;
    let textBefore = '';
    for (const line of lines) {
      const text = this.textOf(line).trim();
      if (text) {
        const stretches = this.stretchesBeside(line);
        this.ranks.set(line.runs[0].key, stretches.length);
        const { from, to, low, high } = stretchAsRead(line, line.style);
        stretches.push({ from, to, low, high, text });
      }
      const tags = before && tagsBetween(before, line);
      if (tags === 'same') this.tags.shared++;
      if (tags === 'other' && before && isLong(before))
        if (!beginsAnew(text) && !endsSentence(textBefore)) this.tags.parted++;
      [before, textBefore] = [line, text];
    }
  }

  /** As it stands, put together once. */
  textOf(line: FragmentLine): string {
    const text = this.texts.get(line) ?? lineText(line.cells);
    this.texts.set(line, text);
    return text;
  }

  private stretchesBeside(line: FragmentLine) {
    const key = `${line.style.u.map(part => part.toFixed(2))} ${beginsAtRight(line)}`;
    const known = this.stretches.get(key) ?? [];
    this.stretches.set(key, known);
    return known;
  }

  /** Some programs tag each paragraph, so that its lines share a tag, and some each line: then it tells nothing. */
  tagged(before: FragmentLine, line: FragmentLine): 'together' | 'apart' | 'perhapsApart' | undefined {
    const { shared, parted } = this.tags;
    const tags = tagsBetween(before, line);
    if (tags === 'same') return 'together';
    if (tags !== 'other' || (parted > 0 && parted >= shared)) return undefined;
    return shared > 0 ? 'apart' : 'perhapsApart';
  }

  /** Whether the line ends where others near it do, as those of a justified text. */
  isFlush(line: FragmentLine): boolean {
    const rank = this.ranks.get(line.runs[0].key) ?? 0;
    const { from, to } = stretchAsRead(line, line.style);
    if (to - from < 8 * line.style.fs) return false;
    const lines = this.stretchesBeside(line);
    const near = [
      ...lines.slice(Math.max(0, rank - NEIGHBOURS), rank),
      ...lines.slice(rank + 1, rank + 1 + NEIGHBOURS),
    ];
    const alike = near.filter(other => Math.abs(other.to - to) < FLUSH);
    // The same words in two cells end at the same place too, and lines that are aligned on the right begin anywhere.
    return alike.some(({ from, text }) =>
      alike.some(other => Math.abs(other.from - from) < FLUSH && other.text !== text),
    );
  }

  /** Where the text begins that stands beside a line, after its end. */
  besideAt(line: FragmentLine): number | undefined {
    const { to, low, high } = stretchAsRead(line, line.style);
    const beside = this.stretchesBeside(line).filter(other => other.from > to && other.low < high && other.high > low);
    return beside.length ? Math.min(...beside.map(({ from }) => from)) : undefined;
  }

  /** As far as the page tells, the first word of the next line had no room in it. */
  isFull(line: FragmentLine, next: FragmentLine): boolean {
    const { fs } = line.style;
    const { from, to, low, high } = stretchAsRead(line, line.style);
    const wanted = to + 0.25 * fs + firstWordWidth(next);
    const below = stretchAsRead(next, line.style);
    let farthest = to;
    for (const other of this.stretchesBeside(line)) {
      if (other.low === below.low && other.from === below.from) continue;
      const isBeside = other.low < high && other.high > low;
      if (isBeside && other.from > to && other.from < wanted + 0.5 * fs) return true;
      if (other.from < from + 3 * fs) farthest = Math.max(farthest, other.to);
    }
    return wanted > farthest && (farthest > to + FLUSH || isLong(line));
  }
}

/** Only tags count that nothing else tells apart: a link in a text has a tag of its own too. */
function tagsBetween(before: FragmentLine, line: FragmentLine) {
  const [last, [first]] = [before.runs.at(-1), line.runs];
  if (last?.mcid === undefined || first.mcid === undefined) return undefined;
  if (last.mcid === first.mcid) return 'same';
  return last.style.font === first.style.font && last.style.fill.ops === first.style.fill.ops ? 'other' : undefined;
}
