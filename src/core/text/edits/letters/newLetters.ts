import { dot } from '../../../geometry/geometry';
import { styleSignature } from '../../fragmentStyle';
import type { FragmentLine } from '../../lines/buildLines';
import { isBlank } from '../../lines/cells';
import { isFromRight } from '../../lines/fromRight';
import { placesFromRight, sideOfText } from '../../lines/readingOrder';
import type { FragmentStyle, TextFragment } from '../../pageText';
import type { EditStyle, TextEdit } from '../textEdit';
import type { DocumentFonts } from './documentFonts';
import { coloured, type Measured, writeInNewFont, writeOnPage } from './measure';
import { modelPlaces } from './modelPlaces';
import type { OldBlock, OldLetter } from './oldBlock';
import { BRACKET, type OwnFonts } from './ownFonts';
import { type Mark, penOf } from './pen';
import { isResizing } from './resizing';
import type { TextChange } from './textChange';

/** What isn't parted when a new text is laid out: mostly one letter, or a word in a font of its own. */
export interface EditedLetter extends Measured {
  /** The letter's place in the new text. */
  at: number;
  /** The letter stays as it is on the page. */
  old?: OldLetter;
  /** Whose look it has, and of what fragment that is. */
  like: OldLetter;
  run: TextFragment;
  /** What the edit says of it. */
  edit: EditStyle;
}

/** Scripts in which a line may end after nearly every sign. */
export const EAST_ASIAN = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u303f\uff01-\uff60]/u;

const JOINED = /\p{Script=Arabic}/u;

/** Tells a font that brackets open to the other side. */
const RIGHT_MARK = '\u200f';

/** For an edit that changes the font. */
const IN_OWN_FONT = { family: undefined, fontName: undefined, bold: undefined, italic: undefined };

/** Browsers draw some texts letter by letter. */
const sameLook = (a: FragmentStyle, b: FragmentStyle) =>
  a === b || (styleSignature(a) === styleSignature(b) && a.fill.ops === b.fill.ops && a.tr === b.tr);

const words = new Intl.Segmenter('fr', { granularity: 'word' });

/** The letters of an edited text: those that stay, and the new ones measured in the look of what they replace. */
export async function lettersOfEdit(
  old: OldBlock,
  { text, style, charStyles = [] }: Pick<TextEdit, 'text' | 'style' | 'charStyles'>,
  { oldPlace, replacedBy }: TextChange,
  fonts: OwnFonts,
  newFonts: DocumentFonts,
): Promise<EditedLetter[]> {
  const { flow, units } = old;
  const plain: EditStyle = style ?? {};
  const merged = new Map(charStyles.map(range => [range, { ...plain, ...range.style }]));
  const editAt = (at: number) => {
    const range = charStyles.find(({ start, end }) => start <= at && at < end);
    return (range && merged.get(range)) ?? plain;
  };

  const modelPlace = modelPlaces(flow.text, text, { oldPlace, replacedBy }, place => !!units[place]?.isRaised);
  /** Nothing stands where two lines join. */
  function modelAt(at: number): OldLetter {
    const place = modelPlace(at, !!editAt(at).isLevel);
    return (units[place] ?? units[place - 1] ?? units[place + 1] ?? units.find(Boolean)) as OldLetter;
  }

  /** Raised letters stay smaller than those around them. */
  function lookAt(at: number) {
    const edit = editAt(at);
    const like = modelAt(at);
    const { run, rise, isRaised, line } = like;
    const size = old.lines[line]?.style.fs;
    if (!edit.size || !isRaised || !size) return { like, run, rise, edit };
    const scale = edit.size / size;
    return { like, run, rise: rise * scale, edit: { ...edit, size: run.style.fs * scale } };
  }

  function oldLetterAt(at: number): OldLetter | undefined {
    const place = oldPlace(at);
    const letter = place === undefined ? undefined : units[place];
    if (!letter || place === undefined || units[place - 1] === letter) return undefined;
    const last = letter.text.length - 1;
    const isWhole = flow.text.startsWith(letter.text, place) && oldPlace(at + last) === place + last;
    const edit = editAt(at);
    return isWhole && !isResizing(edit) ? letter : undefined;
  }

  /** The running text has a space for every line end, but these scripts have none between words. */
  function joinsEastAsian(at: number) {
    const place = oldPlace(at);
    const isJoint = place !== undefined && !units[place] && text[at] === ' ';
    return isJoint && EAST_ASIAN.test(text.charAt(at - 1)) && EAST_ASIAN.test(text.charAt(at + 1));
  }

  /** Arabic letters look otherwise beside others: where one has changed, all of its word are drawn anew. */
  function isReshaped(word: string, start: number) {
    if (!JOINED.test(word)) return false;
    const [first, last] = [
      oldLetterAt(start),
      oldLetterAt(start + word.length - 1) ?? oldPlace(start + word.length - 1),
    ];
    if (!first || last === undefined) return true;
    const place = oldPlace(start) as number;
    const isSame =
      flow.text.startsWith(word, place) && Array.from(word).every((_, at) => oldPlace(start + at) === place + at);
    return !isSame || [place - 1, place + word.length].some(at => JOINED.test(units[at]?.text ?? ''));
  }

  /** Brackets open to the other side in an Arabic text that takes the place of a French one: those of the page don't. */
  const turnsAround = isFromRight(flow.text) !== isFromRight(text);

  async function lettersOfWord(word: string, start: number): Promise<EditedLetter[]> {
    if (isReshaped(word, start) || (turnsAround && BRACKET.test(word))) return inNewFont(word, start);
    const letters: EditedLetter[] = [];
    for (let at = start; at < start + word.length; ) {
      const kept = oldLetterAt(at);
      if (kept) letters.push({ ...keptLetter(old, kept, editAt(at)), at });
      else {
        const character = String.fromCodePoint(text.codePointAt(at) as number);
        const { like, run, rise, edit } = lookAt(at);
        const written = character < ' ' || joinsEastAsian(at) ? [] : writeOnPage(character, run.style, edit, fonts);
        if (!written && !isBlank(character)) return inNewFont(word, start);
        const [measured = gap(character, joinsEastAsian(at) ? 0 : 0.28 * run.style.fs)] = written ?? [];
        letters.push({ ...raised(measured, rise), at, like, run, edit });
      }
      at += letters.at(-1)?.text.length ?? 1;
    }
    return letters;
  }

  let fromRight: ReadonlySet<number> | undefined;
  /** A sign there is one of Arabic or Hebrew text. */
  function standsAmongRight(at: number) {
    if (!old.lines[0].seen && !isFromRight(text)) return false;
    fromRight ??= placesFromRight(text, sideOfText(text, old.lines[0].fromRight ? 'right' : 'left'));
    return fromRight.has(at) && !/[\p{L}\p{N}]/u.test(text.charAt(at));
  }

  /** Better a letter that isn't bold than none: no other font may have a bullet or a sign of this one. */
  const asOnPage = (letter: string, style: FragmentStyle, edit: EditStyle) =>
    writeOnPage(letter, style, { ...edit, ...IN_OWN_FONT } as EditStyle, fonts);

  /** In as many parts as it has looks. */
  async function inNewFont(word: string, start: number): Promise<EditedLetter[]> {
    const letters: EditedLetter[] = [];
    for (let at = start; at < start + word.length; ) {
      const { like, run, rise, edit } = lookAt(at);
      let end = at + 1;
      while (end < start + word.length && editAt(end) === editAt(at) && sameLook(modelAt(end).run.style, run.style))
        end++;
      const part = text.slice(at, end);
      const written = !isFromRight(part) && standsAmongRight(at) ? `${RIGHT_MARK}${part}` : part;
      const found = await writeInNewFont(written, run.style, edit, fonts, newFonts);
      const parts = found.flatMap(part => (part.missing && asOnPage(part.missing, run.style, edit)) || part);
      for (const part of parts)
        letters.push({ ...raised(part, rise), text: part.text.replace(RIGHT_MARK, ''), at, like, run, edit });
      at = end;
    }
    return letters;
  }

  const letters: EditedLetter[] = [];
  let done = 0;
  for (const { segment, index } of words.segment(text)) {
    // One letter may stand for several words.
    const [start, end] = [Math.max(done, index), index + segment.length];
    if (start >= end) continue;
    letters.push(...(await lettersOfWord(text.slice(start, end), start)));
    const last = letters.at(-1);
    done = Math.max(end, (last?.at ?? 0) + (last?.old?.text.length ?? 0));
  }
  return letters;
}

const raised = (measured: Measured, rise: number): Measured =>
  rise ? { ...measured, marks: measured.marks.map(mark => ({ ...mark, above: mark.above + rise })) } : measured;

/** In fonts without a space, only the place of the next letter tells of one. */
const gap = (text: string, width: number): Measured => ({ text, marks: [], width });

export function keptLetter(old: OldBlock, letter: OldLetter, edit: EditStyle): Omit<EditedLetter, 'at'> {
  const { origin } = old.lines[letter.line] as FragmentLine;
  const drawn = letter.glyphs.filter(({ run }) => !run.boxes);
  const marks = drawn.map(({ glyph, run }): Mark => {
    const { u, n } = run.style;
    const pen = penOf(run.style);
    return {
      along: dot(glyph.origin, u) - (letter.left ?? letter.from),
      above: dot(glyph.origin, n) - dot(origin, n),
      pen: coloured(pen, edit),
      shown: run.style.font.codeBytes([glyph.code]),
      advance: glyph.width + pen.tc * pen.th * pen.sx,
    };
  });
  const width = marks.length ? Math.max(...marks.map(mark => mark.along + mark.advance)) : letter.to - letter.from;
  return { text: letter.text, marks, width, old: letter, like: letter, run: letter.run, edit };
}
