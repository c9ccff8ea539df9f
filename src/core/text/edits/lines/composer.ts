import { isBlank } from '../../lines/cells';
import { afterMark } from '../../lines/listItems';
import { EAST_ASIAN, type EditedLetter } from '../letters/newLetters';
import type { EditStyle } from '../textEdit';
import { FILLED, GROW, SHRINK } from './filledLines';
import { nextTabStop } from './tabStops';

/** Between which places the lines of a paragraph lie, along its direction of writing. */
export interface Frame {
  align: NonNullable<EditStyle['align']>;
  /** Of the lines from the first one on that is written anew. */
  left(row: number): number;
  /** Of several paragraphs, where the lines of the one begin that this letter opens: its first line, and the others. */
  ofParagraph?(opening: EditedLetter | undefined, isFirst: boolean): number | undefined;
  /** Where a paragraph begins that was added after this letter. */
  begin?(before: EditedLetter | undefined): number | undefined;
  right: number;
  /** How far a line may reach beside what the text flows around. */
  limit?(row: number): number | undefined;
  /** Where a ragged text may end rather than grow by a line. */
  outermost?: number;
  /** How far left a line may begin whose only word is too long. */
  leftmost?: number;
  /** Where other text goes on: a line that is a little too long for that gets narrower. */
  next?: number;
  /** Where lines end that stay in such a place: until there, spaces that were spread get narrower. */
  edge?: number;
  /** The last line was as long as the others, and is so again if it can be. */
  endsFull?: boolean;
  /** The very last line is as long as the others in any case: the text goes on on the next page. */
  goesOn?: boolean | undefined;
  /** From where tabs are counted. */
  tabBase: number;
  tabInterval: number;
  /** The usual space between two words. */
  gap?: number;
  /** In a list: where the mark stands that begins with a letter, and the text after the first one. */
  item?: { left(first: EditedLetter | undefined): number; text: number };
}

export interface PlacedLetter {
  letter: EditedLetter;
  along: number;
}

export interface ComposedLine {
  /** Where it begins in the text; nothing at its very end. */
  at: number | undefined;
  letters: PlacedLetter[];
  start: number;
  end: number;
  /** The letter with which the next one begins. */
  next: number;
  /** The user has ended it. */
  hard: boolean;
  columnBreak: boolean;
  /** A word is parted at its end. */
  hyphen: boolean;
  /** How wide it can be. */
  room: number;
}

/** Where a word was parted at the end of an old line, it may be parted again: the hyphens by the next letter's place. */
export type Hyphens = ReadonlyMap<number, EditedLetter>;

interface Break {
  /** The line has the letters before this one. */
  end: number;
  next: number;
  width: number;
  /** How much of it is space that can be narrowed. */
  spaces: number;
  hyphen?: EditedLetter;
}

const isHard = ({ text }: EditedLetter) => text === '\n' || text === '\u000e';
const isBreakable = ({ text }: EditedLetter) => text !== '\xa0' && isBlank(text);

/** In French, a space parts these signs from what they belong to, and no line ends there. */
const [OPENING, CLOSING] = ['«', '€%:;!?»'];

/** `FILLED` for text that is justified by spreading its letters. */
const FILLED_BY_LETTERS = 0.93;
/** Of its room: a line that is shorter, as something was deleted, stays so though the text goes on. */
const LEAST_FULL = 0.5;
/** How near letters may come to each other rather than lie on the next text. */
const NARROWEST = 0.88;
/** A stop that is nearer would leave no gap. Of the font size. */
const LEAST_TAB = 0.25;
/** In points: a line that fitted before must fit again. */
const ROUNDING = 0.02;

/**
 * Narrows spaces that are wider than their font has them, as those of a line that was justified, and tells by how much
 * they all become narrower.
 */
function takeSpread(placed: readonly PlacedLetter[], tooLong: number): number {
  const spread = placed.map(({ letter, along }, index) => {
    const following = placed[index + 1];
    const isSpace = following && isBlank(letter.text) && letter.text !== '\t' && !letter.old?.isWide;
    return isSpace ? Math.max(0, following.along - along - letter.width) : 0;
  });
  const all = spread.reduce((sum, more) => sum + more, 0);
  const share = Math.min(1, tooLong / (all || 1));
  let taken = 0;
  for (const [index, place] of placed.entries()) {
    place.along -= taken;
    taken += share * (spread[index] ?? 0);
  }
  return taken;
}

/** A word that is written in one piece, as in a font that the page gets: its letters come nearer to each other too. */
function narrowed(letter: EditedLetter, scale: number): EditedLetter {
  const marks = letter.marks.map(mark => {
    const count = typeof mark.shown === 'string' ? Array.from(mark.shown).length : 1;
    const { pen, advance } = mark;
    const less = advance * (1 - scale);
    const unit = count * pen.th * pen.sx;
    return count > 1 && unit ? { ...mark, pen: { ...pen, tc: pen.tc - less / unit }, advance: advance - less } : mark;
  });
  return marks.some((mark, index) => mark !== letter.marks[index]) ? { ...letter, marks } : letter;
}

export class Composer {
  /** The lines are justified by spreading the letters. */
  private readonly isEastAsian: boolean;
  private row = 0;
  /** The first letter after the mark with which the line begins as an item of a list. */
  private itemText: number | undefined;

  constructor(
    private readonly letters: readonly EditedLetter[],
    private readonly frame: Frame,
    private readonly hyphens: Hyphens = new Map(),
    /** Where old lines begin that could stay. */
    private readonly oldStarts: ReadonlySet<number> = new Set(),
    /** The index of the old line whose place the first one takes. */
    private readonly firstLine = -1,
  ) {
    this.isEastAsian = letters.filter(({ text }) => EAST_ASIAN.test(text)).length > letters.length / 2;
  }

  /** A tight line takes one more word if narrower spaces make room for it, or if it may stick out a little. */
  line(from: number, row: number, isTight = false): ComposedLine {
    this.row = row;
    const { align, next, edge = next ?? Infinity, endsFull, goesOn, item } = this.frame;
    const limit = this.frame.limit?.(row) ?? Infinity;
    const right = Math.min(this.frame.right, limit);
    const outermost = Math.min(this.frame.outermost ?? right, limit);
    const before = this.letters[from - 1];
    this.itemText = item && (!before || isHard(before)) ? afterMark(this.letters, from) : undefined;
    const isItem = item && row > 0 && this.itemText !== undefined;
    const left = isItem ? item.left(this.letters[from]) : (this.frame.begin?.(before) ?? this.leftOf(from, row));
    const { leftmost = left } = this.frame;
    const usual = right - left;
    const found = this.breakFrom(from, left, usual, isTight ? outermost - left : usual, isTight);
    const ending = this.letters[found.next - 1];
    const hard = found.next > found.end && ending !== undefined && isHard(ending);
    const shown = this.letters.slice(from, found.end);
    if (found.hyphen) shown.push(found.hyphen);

    const isEnd = hard || found.next >= this.letters.length;
    const fillsLine =
      found.width > usual ||
      (endsFull && found.width + found.spaces * GROW >= usual) ||
      (goesOn && !hard && found.width > LEAST_FULL * usual);
    const isSpread = align.startsWith('distribute') || (align === 'justify' && (!isEnd || fillsLine));
    const room = Math.max(usual - found.width, isSpread ? -found.spaces * SHRINK : -Infinity);
    // A word that is too long for its line begins further left.
    const pushed = Math.max(Math.min(0, outermost - left - found.width), Math.min(0, leftmost - left));
    const start = left + (align === 'center' ? room / 2 : align === 'right' ? room : pushed);
    // What stands before a tab stays there, and so does its stop.
    const lastTab = shown.findLastIndex(({ text, old }) => text === '\t' && !old);
    const isGap = (letter: EditedLetter, index: number) =>
      index > lastTab && from + index + 1 !== this.itemText && this.isElastic(letter);
    const elastic = isSpread && align !== 'distributeChars' ? shown.filter(isGap).length : 0;
    const byLetter = isSpread && !elastic && (align !== 'justify' || this.isEastAsian) && shown.length > 1;
    const share = elastic ? room / elastic : byLetter ? Math.max(0, room) / (shown.length - 1) : 0;

    let along = start;
    const placed = shown.map((letter, index) => {
      const place = { letter, along };
      along += this.widthOf(from + index, along, shown[index + 1]) + (byLetter || isGap(letter, index) ? share : 0);
      return place;
    });
    const last = placed.at(-1);
    let end = last ? last.along + last.letter.width : start;
    if (end > edge) end -= takeSpread(placed, end - edge);
    if (next !== undefined && end > next) {
      const scale = Math.max(NARROWEST, (next - start) / (end - start));
      for (const place of placed) {
        place.along = start + (place.along - start) * scale;
        place.letter = narrowed(place.letter, scale);
      }
      end = start + (end - start) * scale;
    }
    // Who reads the text without its layout needs the space between two lines.
    const space = found.hyphen ? undefined : this.letters[found.end];
    if (space && found.end < found.next && !isHard(space)) placed.push({ letter: space, along: end });
    const columnBreak = hard && ending?.text === '\u000e';
    const { next: following, hyphen } = found;
    return {
      at: this.letters[from]?.at,
      letters: placed,
      start,
      end,
      next: following,
      hard,
      columnBreak,
      hyphen: hyphen !== undefined,
      room: usual,
    };
  }

  private leftOf(from: number, row: number) {
    const { left, ofParagraph } = this.frame;
    if (!ofParagraph || row === 0) return left(row);
    let opening = from;
    while (opening > 0 && !isHard(this.letters[opening - 1] as EditedLetter)) opening--;
    return ofParagraph(this.letters[opening], opening === from) ?? left(row);
  }

  /** `usual` is how wide the lines are, and `limit` how wide this one may be. */
  private breakFrom(from: number, start: number, usual: number, limit: number, isTight: boolean): Break {
    const { letters } = this;
    const breaks: Break[] = [];
    let [width, ink, spaces, inkSpaces] = [0, 0, 0, 0];
    for (let index = from; index < letters.length; index++) {
      const letter = letters[index] as EditedLetter;
      const before = letters[index - 1];
      if (isHard(letter)) {
        const whole = { end: this.trimmed(from, index), next: index + 1, width: ink, spaces: inkSpaces };
        return this.asBefore(breaks, usual, limit) ?? whole;
      }

      if (index > from && before) {
        const hyphen = this.hyphens.get(letter.at);
        const at = { end: this.trimmed(from, index), next: index, width: ink, spaces: inkSpaces };
        const isHeld =
          (letter.text !== '' && CLOSING.includes(letter.text)) ||
          letters[index - 2]?.text === OPENING ||
          (this.isInNumber(index) && !this.oldStarts.has(letter.at));
        if (isBlank(letter.text) || (isHeld && isBreakable(before))) {
          // The space goes with the word before it.
        } else if (isBreakable(before) && at.end > from) breaks.push(at);
        else if (hyphen) breaks.push({ ...at, width: ink + hyphen.width, hyphen });
        else if (
          EAST_ASIAN.test(before.text + letter.text) ||
          /\p{L}-$/u.test(`${letters[index - 2]?.text}${before.text}`)
        )
          breaks.push(at);
      }

      const next = width + this.widthOf(index, start + width, letters[index + 1]);
      if (!isBlank(letter.text)) {
        const end = width + letter.width;
        if (breaks.length && end - spaces * this.shrink > limit + ROUNDING)
          return this.bestOf(breaks, usual, limit, isTight);
        [ink, inkSpaces] = [end, spaces];
      } else if (this.isElastic(letter)) spaces += next - width;
      width = next;
    }
    const whole = { end: this.trimmed(from, letters.length), next: letters.length, width: ink, spaces: inkSpaces };
    const least = ink - (isTight || this.isPrintedLine(from) ? inkSpaces * this.shrink : 0);
    if (least > limit + ROUNDING && breaks.length) return this.bestOf(breaks, usual, limit, isTight);
    return this.asBefore(breaks, usual, limit) ?? whole;
  }

  /** « 1 120,00 »: many files have a plain space there, whatever their author has typed. */
  private isInNumber(index: number) {
    if (!/\d/.test(this.letters[index]?.text ?? '')) return false;
    const around = this.letters.slice(Math.max(0, index - 2), index + 4).map(({ text }) => text);
    return /^\d\s\d{3}(?!\d)/.test(around.join(''));
  }

  /** What is left of the text stood in one line, whose spaces may have been narrow. */
  private isPrintedLine(from: number) {
    const line = this.letters[from]?.old?.line;
    return line !== undefined && this.letters.slice(from).every(({ old }) => old?.line === line);
  }

  private get shrink() {
    return this.frame.align === 'justify' ? SHRINK : 0;
  }

  private bestOf(breaks: readonly Break[], usual: number, limit: number, isTight: boolean): Break {
    const least = ({ width, spaces }: Break) => width - (isTight ? spaces * this.shrink : 0);
    return (
      this.asBefore(breaks, usual, limit) ??
      breaks.findLast(found => least(found) <= limit + ROUNDING) ??
      (breaks[0] as Break)
    );
  }

  /** The one after which the next line begins as it always has, if that leaves no gap. */
  private asBefore(breaks: readonly Break[], usual: number, limit: number): Break | undefined {
    const share = this.isEastAsian ? FILLED_BY_LETTERS : FILLED;
    return breaks.findLast(
      ({ next, width, spaces }) =>
        this.oldStarts.has(this.letters[next]?.at ?? -1) &&
        width - spaces * this.shrink <= limit + ROUNDING &&
        (this.shrink && !this.isEastAsian ? width + spaces * GROW >= usual : width >= share * usual),
    );
  }

  /** Without the spaces before it. */
  private trimmed(from: number, end: number) {
    let at = end;
    while (at > from && isBlank(this.letters[at - 1]?.text ?? 'x')) at--;
    return at;
  }

  /** Spaces that have the width of any other are spread in justified lines, but not those that set a column apart. */
  private isElastic({ text, old }: EditedLetter) {
    const { align } = this.frame;
    if (this.isEastAsian || (align !== 'justify' && !align.startsWith('distribute'))) return false;
    return text !== '' && isBlank(text) && text !== '\t' && !old?.isWide;
  }

  /** How far the next letter is. What follows each other as before keeps its distance, kerning and all. */
  private widthOf(index: number, along: number, next: EditedLetter | undefined): number {
    const letter = this.letters[index] as EditedLetter | undefined;
    if (!letter) return 0;
    const { text, old, width } = letter;
    const { align, tabBase, tabInterval, gap, item } = this.frame;
    if (text === '\t' && !old) {
      const from = along - tabBase;
      return nextTabStop(from + LEAST_TAB * letter.run.style.fs, tabInterval) - from;
    }
    if (text !== '' && isBlank(text)) {
      if (!old && !width) return 0;
      if (index + 1 === this.itemText && item) return Math.max(gap ?? width, item.text - along);
      if (this.isElastic(letter)) return gap ?? width;
      // What stands in a column of its own stays there.
      const isInPlace = align === 'left' && !this.isEastAsian && old?.line === this.firstLine + this.row;
      if (isInPlace && old?.isWide && old.next && next?.old === old.next)
        return Math.max(gap ?? 0, old.next.from - along);
      return old ? old.to - old.from : (gap ?? width);
    }
    const isSpread = this.isEastAsian && this.frame.align === 'justify';
    if (isSpread || !old || !next?.old || next.old !== old.next) return width;
    // Some programs spread a line in front of its spaces.
    return this.isElastic(next) ? Math.min(old.to - old.from, width) : old.to - old.from;
  }
}
