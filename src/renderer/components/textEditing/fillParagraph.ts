import { editedSpacing } from '../../../core/text/edits/lines/lineSpacing';
import { TAB_INTERVAL } from '../../../core/text/edits/lines/tabStops';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { WrittenLine } from '../../../core/text/edits/writtenLines';
import { isFromRight } from '../../../core/text/lines/fromRight';
import { turnedStretches } from '../../../core/text/lines/readingOrder';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { isUnreadableText } from '../../../core/text/unreadableText';
import { commonEnds } from '../../../core/textStyle/textSpans';
import { t } from '../../i18n';
import { cut, type LetterLook, looksOf, printedLook, printedLooks } from '../../state/typing/letterLooks';
import { shownText } from '../kit/typedBox/boxPlaces';
import { measured } from '../kit/typedBox/measured';
import { faceOf, letterStyle, linesOf, type Shown, withGlyphs } from './letterStyle';
import { linesBefore, markOf, printedLines, type SetText, textRows } from './textRows';

/** By so much of the size spaces are narrowed; more is done by the letters. */
const MOST_NARROWED = 0.12;

/** Of the size: lines that are less than that off their place can't be seen to be. */
const UNEVEN = 0.02;

/** Fills the box with nodes, never with markup: the text is that of any file. `written` has the lines that are known. */
export function fillParagraph(box: HTMLElement, edit: TextEdit, shown: Shown, written?: SetText) {
  const { block, scale, stretch = 1 } = shown;
  const text = lettersShown(edit, block);
  const looks = looksOf(edit, block);
  /** In points. */
  const widthOf = (from: number, to: number) =>
    stretch *
    cut(looks, [from, to]).reduce(
      (width, { start, end, style }) =>
        width + widthIn(text.slice(start, end), style, shown) / scale + (end - start) * (style.charSpacing ?? 0),
      0,
    );

  const before = linesBefore(block, edit, written);
  const spacing = editedSpacing(block, edit.style);
  let down: number | undefined;
  const rows = textRows(block, edit, widthOf, before).map(({ start, end, printed }, index, { length }) => {
    const row = document.createElement('div');
    const content = text.slice(start, end);
    const spans = (from: number, to: number) =>
      partsByDirection(text.slice(from, to), shown).flatMap(({ start, end, direction }) => {
        const letters = cut(looks, [from + start, from + end]).flatMap(part =>
          spansOf(text.slice(part.start, part.end), part.style, shown),
        );
        return direction ? spanWith({ direction, unicodeBidi: 'isolate' }, ...letters) : letters;
      });
    const mark = printed && markOf(printed, text, [start, end], widthOf);
    if (mark) row.append(spanWith({ wordSpacing: `${(mark.gap * scale) / stretch}px` }, ...spans(start, mark.end)));
    row.append(...spans(mark?.end ?? start, end));
    // An empty last line has no height without it.
    if (index === length - 1 && (!content || '\n\u000e'.includes(content.slice(-1))))
      row.append(document.createElement('br'));
    if (printed) {
      const letters = content.trimEnd();
      const spare = printed.width - widthOf(start, start + letters.length) - (mark?.gap ?? 0);
      placePrinted(row, printed, letters, spare, edit, shown);
      const gap = down === undefined ? 0 : printed.down - down - spacing;
      if (Math.abs(gap) > UNEVEN * block.fontSize) row.style.marginTop = `${gap * scale}px`;
    } else layAnew(row, start, edit, shown, before?.lines ?? printedLines(block));
    down = printed?.down;
    return row;
  });
  renewRows(box, rows);
}

/** What is read against the rest of its line stands as the writer will put it: the browser would order numbers otherwise. */
function partsByDirection(text: string, { fromRight }: Shown) {
  if (!fromRight && !isFromRight(text)) return [{ start: 0, end: text.length }];
  const parts: { start: number; end: number; direction?: string }[] = [];
  let at = 0;
  const letters = text.split('').map(text => ({ text }));
  for (const [start, end] of turnedStretches(letters, fromRight ? 'right' : 'left')) {
    parts.push({ start: at, end: start }, { start, end, direction: fromRight ? 'ltr' : 'rtl' });
    at = end;
  }
  return [...parts, { start: at, end: text.length }];
}

/** In pixels. Each letter that is typed asks again for those of all other lines. */
const widths = new WeakMap<Shown, Map<string, number>>();

function widthIn(letters: string, look: LetterLook, shown: Shown) {
  const face = faceOf(look, shown);
  const known = widths.get(shown) ?? new Map<string, number>();
  widths.set(shown, known);
  const key = `${Object.values(face).join()} ${letters}`;
  const width = known.get(key) ?? measured(letters, face)?.width ?? 0;
  known.set(key, width);
  return width;
}

/** Lines that look as before keep their elements: the browser has to lay out the others alone. */
function renewRows(box: HTMLElement, rows: readonly HTMLElement[]) {
  const old = [...box.childNodes];
  const isSame = (row: Node | undefined, other: Node | undefined) => !!row && !!other && row.isEqualNode(other);
  let first = 0;
  while (isSame(old[first], rows[first])) first++;
  let after = 0;
  while (after < Math.min(old.length, rows.length) - first && isSame(old.at(-1 - after), rows.at(-1 - after))) after++;
  const [gone, come] = [old.slice(first, old.length - after), rows.slice(first, rows.length - after)];
  if (gone.length === come.length && gone.every((row, at) => hasSameFrame(row, come[at] as Node))) {
    for (const [at, row] of gone.entries()) takeLetters(row, come[at] as Node);
    return;
  }
  for (const row of gone) row.remove();
  const next = old[old.length - after] ?? null;
  for (const row of come) box.insertBefore(row, next);
}

/** Whether two rows differ in their letters alone. */
const hasSameFrame = (row: Node, other: Node): boolean =>
  row.nodeType === other.nodeType &&
  row.childNodes.length === other.childNodes.length &&
  (row instanceof Text || row.cloneNode().isEqualNode(other.cloneNode())) &&
  [...row.childNodes].every((child, at) => hasSameFrame(child, other.childNodes[at] as Node));

/** The browser measures no others than the new ones. */
function takeLetters(row: Node, other: Node) {
  if (row instanceof Text) {
    const [before, after] = [row.data, (other as Text).data];
    const [start, tail] = commonEnds(before, after);
    if (before !== after) row.replaceData(start, before.length - start - tail, after.slice(start, after.length - tail));
  } else for (const [at, child] of [...row.childNodes].entries()) takeLetters(child, other.childNodes[at] as Node);
}

/** Letter for letter. Only a tab that was typed leads to a stop. */
const lettersShown = ({ text }: TextEdit, { flowText }: TextBlock) =>
  flowText.includes('\t') ? shownText(text) : text.split('\t').map(shownText).join('\t');

function spanWith(style: Partial<CSSStyleDeclaration>, ...content: (Node | string)[]) {
  const span = document.createElement('span');
  Object.assign(span.style, style);
  span.append(...content);
  return span;
}

function spansOf(text: string, look: LetterLook, shown: Shown): HTMLElement[] {
  const style = letterStyle(look, shown);
  const [line, secondLine] = linesOf(look, shown);
  const letters = text
    .split('\u000e')
    .flatMap((part, index) => [
      ...(index ? [columnBreak()] : []),
      ...withGlyphs(part, look, shown).flatMap(({ text, ...other }) =>
        text ? spanWith({ ...style, ...other, ...line }, secondLine ? spanWith(secondLine, text) : text) : [],
      ),
    ]);
  if (!look.highlight) return letters;
  // The background is as high as the line, also behind raised letters.
  const behind = {
    ...faceOf({ ...look, script: undefined }, shown),
    backgroundColor: shown.colors.shown(look.highlight),
  };
  return [spanWith(behind, ...letters)];
}

function columnBreak() {
  const mark = document.createElement('span');
  mark.className = 'column-break';
  mark.title = t('Saut de colonne');
  mark.append('\u000e');
  return mark;
}

/** The row begins and ends where the line is printed: `spare` points are shared out among its spaces, or its letters. */
function placePrinted(
  row: HTMLElement,
  line: WrittenLine,
  letters: string,
  spare: number,
  { style = {} }: TextEdit,
  { block, fromRight, scale, stretch = 1 }: Shown,
) {
  const pixels = (points: number) => `${(points * scale) / stretch}px`;
  const gaps = letters.match(/[ \xa0]/g)?.length ?? 0;
  row.className = line.hyphen ? 'printed parted' : 'printed';
  if (letters.includes('\t')) {
    const indent = Math.max(0, style.indent ?? 0);
    row.style.marginLeft = pixels(indent);
    row.style.textIndent = pixels(line.left - indent);
    row.style.tabSize = pixels(Math.max(6, style.tabInterval ?? TAB_INTERVAL));
    return;
  }
  // A space at the end of a line lies on the left there.
  if (fromRight)
    Object.assign(row.style, { width: pixels(line.left + line.width), marginRight: 'auto', textAlign: 'right' });
  else row.style.marginLeft = pixels(line.left);
  const isByLetter = style.align === 'distributeChars' || !gaps || spare < -gaps * MOST_NARROWED * block.fontSize;
  if (isByLetter) spread(row, ((spare / Math.max(1, letters.length - 1)) * scale) / stretch);
  else row.style.wordSpacing = pixels(spare / gaps);
}

/** Between all letters of a row; some have more of it. */
function spread({ style }: HTMLElement, pixels: number) {
  style.setProperty('--spread', `${pixels}px`);
  style.letterSpacing = `${pixels}px`;
}

/** The browser breaks the lines, indented like those that were printed there, or as the paragraph is set. */
function layAnew(
  row: HTMLElement,
  start: number,
  { style = {} }: TextEdit,
  shown: Shown,
  lines: readonly WrittenLine[],
) {
  const { scale, stretch = 1 } = shown;
  const index = lines.findLastIndex(line => line.start <= start);
  const isIndented = style.firstIndent !== undefined || (style.columns ?? 1) > 1;
  const first = isIndented ? (style.firstIndent ?? 0) : (lines[index]?.left ?? 0);
  const others = isIndented ? 0 : (lines[Math.max(1, index)]?.left ?? first);
  const pixels = (points: number) => `${(points * scale) / stretch}px`;
  spread(row, tightness(shown) * scale);
  Object.assign(row.style, {
    paddingLeft: pixels(others + Math.max(0, style.indent ?? 0)),
    paddingRight: pixels(Math.max(0, style.rightIndent ?? 0)),
    textIndent: pixels(first - others),
    tabSize: pixels(Math.max(6, style.tabInterval ?? TAB_INTERVAL)),
  });
}

/** Of the longest part of the first line that has one look. */
function lookOfMost(block: TextBlock, end: number) {
  const parts = cut(printedLooks(block), [0, end]);
  return parts.reduce((most, part) => (part.end - part.start > most.end - most.start ? part : most), {
    start: 0,
    end: 0,
    style: printedLook(block),
  }).style;
}

/** Some fonts are drawn narrower than they are: in points, for each letter of the first line. */
function tightness(shown: Shown) {
  const { block, scale } = shown;
  const printedWidth = block.lines[0]?.width ?? 0;
  const letters = shownText(block.lines[0]?.text ?? '').trim();
  if (isUnreadableText(letters)) return 0;
  // The first letter may be a bullet in a font of signs.
  const natural = (measured(letters, faceOf(lookOfMost(block, letters.length), shown))?.width ?? 0) / scale;
  return Math.min(0, (printedWidth - natural) / letters.length || 0);
}

/** By the look of the lines. */
const baselines = new Map<string, number>();

/** How far below the top of a line the browser puts its letters, in pixels: it rounds as no measure of a font tells. */
function baselineOf(look: Partial<CSSStyleDeclaration>): number {
  const key = Object.values(look).join();
  const known = baselines.get(key);
  if (known !== undefined) return known;
  const [line, mark] = [document.createElement('div'), document.createElement('span')];
  line.className = 'typed-paragraph';
  Object.assign(line.style, look, { position: 'fixed', visibility: 'hidden' });
  mark.style.display = 'inline-block';
  line.append(mark, 'x');
  document.body.append(line);
  const baseline = mark.getBoundingClientRect().bottom - line.getBoundingClientRect().top;
  line.remove();
  baselines.set(key, baseline);
  return baseline;
}

/** The look of the lines as a whole, and how far below the top of the first one its letters stand, in pixels. */
export function lineLook(edit: TextEdit, shown: Shown) {
  const { block, scale } = shown;
  const lineHeight = editedSpacing(block, edit.style) * scale;
  const look = looksOf(edit, block)[0]?.style ?? printedLook(block);
  const face = { ...faceOf(look, shown), fontSize: `${block.fontSize * scale}px` };
  return { face, lineHeight, baseline: baselineOf({ ...face, lineHeight: `${lineHeight}px` }) };
}
