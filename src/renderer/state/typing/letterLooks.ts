// How the letters of an edited paragraph look while it is typed. What the user sees is what counts: the edit names only
// where that differs from what its text would look like by itself.

import { fontFamilyName } from '../../../core/pdfFonts/fontNames';
import type { StandardFamily } from '../../../core/pdfFonts/standardFonts';
import { GOES_ON, modelPlaces } from '../../../core/text/edits/letters/modelPlaces';
import { compareTexts } from '../../../core/text/edits/letters/textChange';
import type { EditStyle, TextEdit } from '../../../core/text/edits/textEdit';
import type { BlockSpan } from '../../../core/text/lines/flow';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import {
  applyRangeStyle,
  commonEnds,
  type StylePatch,
  type StyleRange,
  styleAt,
  togglePatch,
} from '../../../core/textStyle/textSpans';
import { shownSize } from '../../../core/textStyle/textStyle';
import { compact, unlessEmpty } from '../../../shared/compact';
import { makeEdit } from '../../pdf/editing/pageEditing';

/** Of the page, with what the edit changes. */
export interface LetterLook extends EditStyle {
  /** The font that the page has for it. */
  baseFont: string;
  /** Names it among the fonts of the page. */
  fontKey: string;
  /** The standard family that is most like it. */
  like: StandardFamily;
  size: number;
  /** Of printed letters that stand above their line, in points. */
  rise?: number;
}

/** The ranges follow each other without a gap. */
export type LetterLooks = readonly StyleRange<LetterLook>[];
/** What they don't name is as in their new place. */
export type PastedLooks = readonly StyleRange<Partial<LetterLook>>[];
type Part = readonly [start: number, end: number];

const sameValue = (a: unknown, b: unknown) => a === b || JSON.stringify(a) === JSON.stringify(b);

type Printed = Omit<BlockSpan, 'start' | 'end' | 'joinsLetters'>;

const lookOfSpan = ({ fontName, family, bold, italic, color, size, fontKey, rise, ...lines }: Printed): LetterLook => ({
  baseFont: fontName,
  like: family,
  bold,
  italic,
  color,
  size,
  fontKey,
  ...(rise && { rise }),
  ...(lines.underline && { underline: true }),
  ...(lines.strike && { strike: true }),
});

/** Of most letters of a paragraph. */
export const printedLook = ({ fontName, family, bold, italic, color, fontSize: size }: TextBlock) =>
  lookOfSpan({ fontName, family, bold, italic, color, size, fontKey: '' });

const printed = new WeakMap<TextBlock, LetterLooks>();

/** Of the text as it is printed. A line break belongs to what stands before it. */
export function printedLooks(block: TextBlock): LetterLooks {
  const known = printed.get(block);
  if (known) return known;
  const looks: StyleRange<LetterLook>[] = [];
  for (const { start, end, ...span } of block.spans) {
    const style = lookOfSpan(span);
    const last = looks.at(-1);
    if (last) last.end = start;
    if (last && sameValue(last.style, style)) last.end = end;
    else looks.push({ start: last ? start : 0, end, style });
  }
  const last = looks.at(-1);
  if (last) last.end = block.flowText.length;
  else looks.push({ start: 0, end: block.flowText.length, style: printedLook(block) });
  printed.set(block, looks);
  return looks;
}

export const cut = (looks: LetterLooks, [from, to]: Part, by = 0): LetterLooks =>
  looks.flatMap(({ start, end, style }) => {
    const part = { start: Math.max(start, from) + by, end: Math.min(end, to) + by, style };
    return part.end > part.start ? [part] : [];
  });

/** What is typed looks like the letter before it, and at the beginning like the one after it. */
export const lookBefore = (looks: LetterLooks, position: number) =>
  styleAt(looks, Math.max(0, position - 1)) ?? looks.at(-1)?.style;

/** As they are written: see `modelPlaces`. */
function inheritedLooks(block: TextBlock, text: string, isLevel: (at: number) => boolean): LetterLooks {
  const looks = printedLooks(block);
  const { flowText } = block;
  if (text === flowText) return looks;
  const change = compareTexts(flowText, text);
  const placeOf = modelPlaces(flowText, text, change, place => !!styleAt(looks, place)?.rise);
  const inherited: StyleRange<LetterLook>[] = [];
  for (let at = 0; at < text.length; at++) {
    const style = styleAt(looks, Math.min(placeOf(at, isLevel(at)), flowText.length - 1)) ?? looks[0]?.style;
    const last = inherited.at(-1);
    if (last && last.style === style) last.end = at + 1;
    else if (style) inherited.push({ start: at, end: at + 1, style });
  }
  return inherited;
}

const edited = new WeakMap<TextEdit, { block: TextBlock; looks: LetterLooks }>();

/** Whatever shows how the typed letters look asks for it at each key. */
export function looksOf(edit: TextEdit, block: TextBlock): LetterLooks {
  const known = edited.get(edit);
  if (known?.block === block) return known.looks;
  const looks = editedLooks(edit, block);
  edited.set(edit, { block, looks });
  return looks;
}

function editedLooks({ text, style, charStyles = [] }: TextEdit, block: TextBlock): LetterLooks {
  const inherited = inheritedLooks(block, text, at => !!styleAt(charStyles.toReversed(), at)?.isLevel);
  const whole = applyRangeStyle<LetterLook>(inherited, 0, text.length, style ?? {});
  // Of an edit's ranges the first one counts.
  return charStyles
    .toReversed()
    .reduce(
      (looks, { start, end, style }) => applyRangeStyle(looks, start, end, { ...style, isLevel: undefined }),
      whole,
    );
}

/** The edit whose letters look so. */
function withLooks({ charStyles: _, style, ...edit }: TextEdit, block: TextBlock, looks: LetterLooks): TextEdit {
  // No letter can go without what the whole paragraph has: the others then get it one by one.
  const common = Object.entries(style ?? {}).filter(([key]) =>
    looks.every(({ style }) => Reflect.get(style, key) !== undefined),
  );
  const plain = { ...edit, ...(common.length && { style: Object.fromEntries(common) }) };
  const usual = looksOf(plain, block);
  const isLevel = true as const;
  let level: LetterLooks | undefined;
  /** Where the number of a note stood, and the text now has another one by chance. */
  const levelAt = (at: number) => {
    level ??= editedLooks({ ...plain, charStyles: [{ start: 0, end: plain.text.length, style: { isLevel } }] }, block);
    return styleAt(level, at);
  };
  const edges = [...new Set([...usual, ...looks].flatMap(({ start, end }) => [start, end]))].sort((a, b) => a - b);
  let charStyles: StyleRange<EditStyle>[] = [];
  for (const [index, end] of edges.slice(1).entries()) {
    const start = edges[index] as number;
    const [before, look] = [styleAt(usual, start), styleAt(looks, start)];
    const isAnew = !!before?.rise && !!look && !look.rise;
    const difference = isAnew ? { ...differenceOf(levelAt(start), look), isLevel } : differenceOf(before, look);
    if (difference) charStyles = applyRangeStyle(charStyles, start, end, difference);
  }
  return makeEdit(block, plain, { charStyles: unlessEmpty(charStyles) });
}

export const isRaised = ({ rise = 0, script }: LetterLook) => rise > 0 || script === 'super';

/** An edit can say of letters that they are raised or lowered; printed ones have the size in which they are seen. */
export function withScript(look: LetterLook): LetterLook {
  const { rise, ...level } = look;
  if (!rise || look.script) return look;
  const script = rise > 0 ? 'super' : 'sub';
  return { ...level, script, size: look.size / shownSize({ size: 1, script }) };
}

function differenceOf(usual: LetterLook | undefined, look: LetterLook | undefined): EditStyle | undefined {
  if (!usual || !look) return undefined;
  const wanted = usual.rise ? look : withScript(look);
  const { baseFont, fontKey: _, like, rise: __, ...style } = wanted;
  const isOtherFont = baseFont !== usual.baseFont && !style.family && !style.fontName;
  const isOwnFont = style.fontName === fontFamilyName(usual.baseFont) && !usual.fontName && !usual.family;
  if (isOwnFont) delete style.fontName;
  // What is off is as if it weren't there.
  const changed = Object.entries(style).filter(([key, value]) => !sameValue(value || 0, Reflect.get(usual, key) || 0));
  const difference = { ...(isOtherFont && { fontName: fontFamilyName(baseFont) }), ...Object.fromEntries(changed) };
  return Object.keys(difference).length ? difference : undefined;
}

const isOffLine = ({ rise, script }: LetterLook) => !!rise || !!script;

/**
 * After the number of a footnote or of a formula, a text goes on as it was before that. So does one whose number alone was
 * left, and words before a number look like those behind it.
 */
function lookToGoOn(block: TextBlock, looks: LetterLooks, position: number, added: string) {
  const before = lookBefore(looks, position);
  if (!before || !isOffLine(before)) return before;
  if (position === 0) {
    const [first] = printedLooks(block);
    const isNumber = !!first && isOffLine(first.style) && /^\d+$/.test(added);
    return (!isNumber && printedLooks(block).find(({ style }) => !isOffLine(style))?.style) || before;
  }
  if (GOES_ON.test(added)) return before;
  return looks.findLast(({ start, style }) => start < position && !isOffLine(style))?.style ?? before;
}

/** Of what is replaced. The number of a note before a text goes with it, while one behind a letter may get another. */
function lookReplaced(looks: LetterLooks, text: string, [start, end]: Part, added: string) {
  const first = styleAt(looks, start);
  if (!first || !isOffLine(first) || (/\S/.test(text.charAt(start - 1)) && GOES_ON.test(added))) return first;
  return cut(looks, [start, end]).find(({ style }) => !isOffLine(style))?.style ?? first;
}

/** Puts a text in the place of others, whose looks it takes. All other letters keep theirs. */
export function replaceParts(
  edit: TextEdit,
  block: TextBlock,
  /** In their order. */
  parts: readonly Part[],
  added: string,
  chosen: EditStyle = {},
): TextEdit {
  let looks = looksOf(edit, block);
  let { text } = edit;
  for (const [start, end] of parts.toReversed()) {
    const look =
      (start < end ? lookReplaced(looks, text, [start, end], added) : lookToGoOn(block, looks, start, added)) ??
      printedLooks(block)[0]?.style;
    const typed = { start, end: start + added.length, style: { ...look, ...chosen } as LetterLook };
    looks = [...cut(looks, [0, start]), ...(added ? [typed] : []), ...cut(looks, [end, text.length], typed.end - end)];
    text = text.slice(0, start) + added + text.slice(end);
  }
  return withLooks({ ...edit, text }, block, looks);
}

/** How much of two texts is the same at their beginnings and ends, in whole words. */
function sameWords(before: string, after: string): Part {
  const isWithin = (text: string, at: number) => /^[\p{L}\p{M}\d]{2}$/u.test(text.slice(Math.max(0, at - 1), at + 1));
  let [start, end] = commonEnds(before, after);
  while (start > 0 && (isWithin(before, start) || isWithin(after, start))) start--;
  while (end > 0 && (isWithin(before, before.length - end) || isWithin(after, after.length - end))) end--;
  return [start, end];
}

/** The same for a text that was sought: of its words, those that stay keep their looks too. */
export const replaceFound = (edit: TextEdit, block: TextBlock, parts: readonly Part[], added: string) =>
  parts.reduceRight((edit, [from, to]) => {
    const [start, end] = sameWords(edit.text.slice(from, to), added);
    // What comes before all of them looks like them.
    const [first, last] = start === 0 && end === to - from ? [0, 0] : [start, end];
    return replaceParts(edit, block, [[from + first, to - last]], added.slice(first, added.length - last));
  }, edit);

export const replaceLetters = (edit: TextEdit, block: TextBlock, part: Part, added: string, chosen?: EditStyle) =>
  replaceParts(edit, block, [part], added, chosen);

/** Puts letters in the place of others, with looks of their own. Those of another document take the font of their place. */
export function pasteLetters(edit: TextEdit, block: TextBlock, part: Part, added: string, own: PastedLooks): TextEdit {
  const plain = replaceLetters(edit, block, part, added);
  const looks = looksOf(plain, block);
  const [start] = part;
  const end = start + added.length;
  const there = styleAt(looks, start) ?? printedLook(block);
  const pasted = own.map(({ style, ...part }) => ({
    ...{ start: part.start + start, end: part.end + start },
    style: inFontOf(there, style),
  }));
  return withLooks(plain, block, [...cut(looks, [0, start]), ...pasted, ...cut(looks, [end, plain.text.length])]);
}

const inFontOf = (
  { baseFont, fontKey, like, fontName, family, size }: LetterLook,
  look: Partial<LetterLook>,
): LetterLook =>
  look.baseFont ? (look as LetterLook) : compact({ fontName, family, size, ...look, baseFont, fontKey, like });

export const formatLetters = (edit: TextEdit, block: TextBlock, part: Part, patch: StylePatch<EditStyle>) =>
  withLooks(edit, block, applyRangeStyle<LetterLook>(looksOf(edit, block), ...part, patch as StylePatch<LetterLook>));

export type LetterFormat = 'bold' | 'italic' | 'underline' | 'strike';

export const haveFormat = (looks: LetterLooks, part: Part, format: LetterFormat) =>
  togglePatch<LetterLook>(looks, ...part, { [format]: true })[format] === false;
