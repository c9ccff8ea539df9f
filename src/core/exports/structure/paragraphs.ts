import { readsFromRight } from '../../text/lines/readingOrder';
import type { BodyLine } from './decorateLines';
import { extentOf } from './decorateLines';
import type { ColumnEdges, ParagraphBlock } from './exportStructure';
import { countsOf, nextCount } from './itemNumbers';
import { BLANK, BULLET, DOTS, isItem, LEADER, OWN_NUMBER } from './itemStart';
import type { DraftFrame } from './places/frames';
import { dropStart, firstWordWidth, joinRuns, keepStart, lineRuns, textOf } from './runs';
import { beginsSmall, endsSentence, isFigure } from './sentences';

/** A paragraph with the lines of which it is made. */
export interface Draft {
  block: ParagraphBlock;
  lines: BodyLine[];
  edges: ColumnEdges;
  frame?: DraftFrame;
  /** Between which it stands, once that is known. */
  column?: ColumnEdges;
}

/** Whether a part of a column is text. */
export const isDraft = (part: object | undefined): part is Draft => !!part && 'block' in part;

/** What stands before an item, by itself. */
export const LABEL =
  /^(?:[•·∙●○◦▪■□☐☒◆❖➢➔▶►‣⁃o–—-]|\(?\d{1,3}[.)°]|\(?[a-z][.)]|[ivxIVX]{1,5}[.)]|\d+(?:\.\d+)+\.?|(?:[Aa]rt(?:icle|\.)|ARTICLE|§)\s*\d+\s*[.:–—-])$/;

const LABEL_END = /^((?:art\S*|§) ?\d+(?: ?[.:–—-])?|\S+) /i;

/** Lines that follow each other in one column become paragraphs. `pitch` is the usual way from one to the next. */
export function paragraphs(lines: readonly BodyLine[], edges: ColumnEdges, pitch: number): Draft[] {
  const drafts: Draft[] = [];
  const numbers = new Set(lines.flatMap(numberOf));
  // A sentence may have « article » at the end of a line, and « 4. » at the beginning of the next one.
  const isListed = (line: BodyLine) =>
    numberOf(line).every(number => numbers.has(number - 1) || numbers.has(number + 1));
  const areShort = areNames(lines);
  for (const line of lines) {
    const open = drafts.at(-1);
    const before = open?.lines.at(-1);
    if (open && before && goesOn(open, before, line, { pitch, areShort, isListed: isListed(line) })) {
      joinRuns(open.block.runs, lineRuns(line, !!line.shade));
      if (line.ruleBelow) open.block.ruleBelow = line.ruleBelow;
      open.lines.push(line);
      continue;
    }
    drafts.push({ block: blockOf(line), lines: [line], edges });
  }
  for (const draft of drafts) {
    withLeader(draft);
    const { block, lines } = draft;
    const [line] = lines;
    // What stands apart in a line of its own keeps its place.
    if (lines.length === 1 && line && line.segments.length > 1 && !block.leader && !line.tag) {
      block.runs = lineRuns(line, !!line.shade, '\t');
    }
  }
  return drafts;
}

/** Dots would run over the line, or end before it, in any other font. */
function withLeader({ block, lines, edges }: Draft) {
  const text = textOf(block.runs);
  const [line, more] = lines;
  const isWhole = !!line && !more && extentOf(line)[1] > edges.right - line.size;
  const dots = DOTS.exec(text) ?? (isWhole ? BLANK.exec(text) : null);
  if (!dots || (!dots.index && !BLANK.test(text))) return;
  block.runs = [
    ...keepStart(block.runs, dots.index),
    { text: '\t' },
    ...dropStart(block.runs, dots.index + dots[0].length),
  ];
  block.leader = true;
}

function blockOf(line: BodyLine): ParagraphBlock {
  const { size, bold, tag, shade, box, ruleAbove, ruleBelow } = line;
  const runs = lineRuns(line, !!shade);
  const text = textOf(runs);
  // Some programs tag the label of an item as its text.
  const bullet = tag && tag.role !== 'li' ? null : BULLET.exec(text);
  if (line.labelled && !bullet) runs[0] = { ...runs[0], text: runs[0]?.text.replace(LABEL_END, '$1\t') ?? '' };
  const isItem = tag?.role === 'ol' || tag?.role === 'li';
  const hasNumber = isItem && (tag.label ?? (!bullet && OWN_NUMBER.test(text) ? '' : undefined)) === '';
  const role = hasNumber ? undefined : tag?.role;
  return {
    runs: bullet ? dropStart(runs, bullet[0].length) : runs,
    size,
    bold,
    ...(bullet && { role: 'li' as const }),
    ...(role && { role }),
    ...(role && tag?.list && { list: tag.list }),
    ...(role === 'ol' && tag?.label && { label: tag.label }),
    ...(shade && { shade }),
    ...(box && { box }),
    ...(ruleAbove && { ruleAbove }),
    ...(ruleBelow && { ruleBelow }),
  };
}

/** Typed where others would draw a line. */
const TYPED_RULE = /^([^\p{L}\p{N}\s])(?:\s?\1){4,}$/u;

/** Whether a line is none of a text: it parts others, or has an amount far behind its words. */
function isAlone({ segments }: BodyLine) {
  const { text = '' } = segments.at(-1) ?? {};
  return segments.length > 1 ? isFigure(text) : TYPED_RULE.test(text);
}

/** That of an item: none or one. */
function numberOf({ segments: [segment], labelled }: BodyLine): number[] {
  const [, number] = /^(\d{1,3})[.)]\s/.exec(segment?.text ?? '') ?? [];
  return number && !labelled ? [Number(number)] : [];
}

/** In text sizes. */
const LONGEST_NAME = 18;

/** Of an address or a list of names, no line goes on in the next one, though it may be as long as the longest. */
function areNames(lines: readonly BodyLine[]): boolean {
  const texts = lines.map(({ segments }) => segments[0]?.text ?? '');
  const isShort = (line: BodyLine) => extentOf(line)[1] - extentOf(line)[0] < LONGEST_NAME * line.size;
  return lines.every(isShort) && texts.some(text => /\p{Ll}/u.test(text)) && !texts.some(text => /^\p{Ll}/u.test(text));
}

interface Flow {
  /** From one line to the next, in text sizes. */
  pitch: number;
  /** The number with which the line begins, if any, follows another one or comes before it. */
  isListed: boolean;
  areShort: boolean;
}

function goesOn({ lines, edges }: Draft, before: BodyLine, line: BodyLine, { pitch, areShort, isListed }: Flow) {
  const isItem = line.tag?.role === 'li' || line.tag?.role === 'ol';
  if (
    before.tag?.role !== line.tag?.role ||
    (isItem && before.tag?.element !== line.tag?.element) ||
    Math.abs(before.size - line.size) >= 0.5 ||
    before.shade !== line.shade ||
    before.box !== line.box ||
    before.party ||
    line.party ||
    before.ruleBelow ||
    line.ruleAbove ||
    isAlone(before) ||
    isAlone(line)
  )
    return false;
  const down = before.y - line.y;
  const [first, second] = lines;
  const usual = first && second ? first.y - second.y : pitch * line.size;
  if (down <= 0 || down >= Math.max(1.6, 1.15 * pitch) * line.size) return false;
  if (line.tag) return !isItem || !beginsItem(lines[0], line);
  return !areShort && down < 1.25 * usual + 1 && wraps(before, line, edges, { isListed, isText: lines.length > 1 });
}

/** What was typed below an item has its tag: it is one by itself where it has a bullet or the next number. */
export function beginsItem(first: BodyLine | undefined, line: BodyLine) {
  const [own = '', next = ''] = [first, line].map(
    ({ segments } = line) => /^\S+(?=\s)/.exec(segments[0]?.text ?? '')?.[0],
  );
  const counts = [...countsOf(own), ...countsOf(first?.tag?.label ?? '')];
  return (
    LABEL.test(next) && (line.tag?.role === 'li' ? BULLET.test(next) : counts.some(count => nextCount(count, next)))
  );
}

/** Of a first line, in text sizes. */
const DEEPEST = 6;

/** « Téléphone : 02 41 83 30 00 » below « Profession : aide-soignante » is another answer of a form, however long that one is. */
const FIELD = /^\p{Lu}[^:;,.\d]{1,30}:\s/u;

/** Whether the text of a line flows on in the next one. */
function wraps(
  before: BodyLine,
  line: BodyLine,
  { left, right }: ColumnEdges,
  { isListed, isText }: Pick<Flow, 'isListed'> & { isText: boolean },
): boolean {
  const [textBefore, text] = [before, line].map(({ segments }) => segments.map(segment => segment.text).join(' ')) as [
    string,
    string,
  ];
  const isNext = isItem(text) && (isListed || endsSentence(textBefore));
  if (isNext || LEADER.test(textBefore) || (FIELD.test(textBefore) && FIELD.test(text))) return false;
  if (/\p{L}[-\u00ad\u2010]$/u.test(textBefore) && /^\p{Ll}/u.test(text)) return true;
  const inSentence = beginsSmall(text) && !endsSentence(textBefore);
  if (before.bold !== line.bold && !inSentence) return false;

  /** Arabic and Hebrew are seen in a mirror. */
  function placeOf(line: BodyLine): readonly [number, number] {
    const [x1, x2] = extentOf(line);
    return readsFromRight(`${textBefore} ${text}`) ? [left + right - x2, left + right - x1] : [x1, x2];
  }
  const [x1, x2] = placeOf(before);
  const [nextX1, nextX2] = placeOf(line);
  const isCentered = Math.abs(x1 + x2 - nextX1 - nextX2) < 4 && Math.abs(x1 - nextX1) > 2;
  // A date on the right belongs to no text below it.
  if (!isCentered && x1 > nextX1 + DEEPEST * line.size) return false;
  // The first line of a paragraph may be indented, and the others of an item.
  if (!isCentered && !inSentence && nextX1 > x1 + 0.8 * line.size && !isItem(textBefore)) return false;
  const isRight =
    Math.abs(x2 - nextX2) < 2 && Math.abs(x1 - nextX1) > 2 && Math.min(x1, nextX1) > left + 0.5 * (right - left);
  const reach = isCentered || isRight ? x2 - x1 + left : x2;
  const next = line.segments[0] ? firstWordWidth(line.segments[0]) : 0;
  const isFull = reach + next > right - 0.02 * (right - left);
  // An address stands on the right, and its lines end where they like.
  const isApart = Math.min(x1, nextX1) > left + 0.3 * (right - left);
  if (isApart && !isText && !/^\p{Ll}/u.test(text)) return false;
  return isFull || (inSentence && !isApart && reach - left > 0.6 * (right - left));
}
