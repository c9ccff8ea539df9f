// How the paragraphs of a page are set that are like an edited one: a new paragraph follows at their distance, and a single
// line that grows goes on as their lines do.
import { dot } from '../../../geometry/geometry';
import { dominantStyle, isBold, sameDirection, styleSignature } from '../../fragmentStyle';
import type { FragmentLine } from '../../lines/buildLines';
import { isBlank, lineText } from '../../lines/cells';
import { inkEnd } from '../../lines/lineWidth';
import { LIST_ITEM } from '../../lines/lineWraps';
import { pageParagraphs } from '../../lines/pageParagraphs';
import type { Paragraph } from '../../lines/paragraphs';
import { alignmentOf } from '../../lines/textBlocks';
import type { FragmentStyle, PageText } from '../../pageText';
import type { EditedLetter } from '../letters/newLetters';
import type { OldBlock } from '../letters/oldBlock';

export interface Neighbours {
  /** From baseline to baseline within a paragraph, if any of them has several lines. */
  spacing: number | undefined;
  /** From the last baseline of a paragraph to the first one of the next. Only new paragraphs ask for it. */
  step(): number | undefined;
  /** Where the lines after the first one begin, in the nearest one of several lines that begins where this one does. */
  bodyLeft: number | undefined;
  /** Where a new paragraph begins whose first line is set in, as that of the nearest one is. */
  setIn: number | undefined;
  /** Where lines end, if most are justified. */
  justifiedTo: number | undefined;
}

/** A paragraph along and across its lines. */
interface Standing {
  paragraph: Paragraph;
  signature: string;
  look: string;
  isItem: boolean;
  left: number;
  from: number;
  to: number;
  first: number;
  last: number;
  /** Each step from one line to the next within it. */
  wrapped: readonly number[];
}

/** In points. */
const SAME_PLACE = 0.8;
/** Of the font size: what is farther away doesn't follow. */
const FAR = 4;

/** Of the font size: an item of a list is indented by less, an address by more. */
const MOST_INDENT = 10;

/** The number of an article may stand apart from its text. */
const MARK = /^\s*\S{1,6}\s*$/u;

const known = new WeakMap<PageText, Map<string, readonly Standing[]>>();

/** All of the page with lines in a direction. Each letter that is typed asks again. */
function standingIn(text: PageText, style: FragmentStyle): readonly Standing[] {
  const found = known.get(text) ?? new Map<string, readonly Standing[]>();
  known.set(text, found);
  const direction = style.u.map(part => part.toFixed(3)).join();
  const standing =
    found.get(direction) ??
    pageParagraphs(text)
      .filter(({ lines: [line], flow }) => sameDirection(line.style, style) && !isBlank(flow.text))
      .map(paragraph => stand(paragraph, style));
  found.set(direction, standing);
  return standing;
}

const lookOf = (bold: boolean, size: number) => `${bold} ${Math.round(10 * size)}`;

/** How a letter will look. */
const lookOfLetter = ({ edit: { bold, size }, run: { style } }: EditedLetter) =>
  lookOf(bold ?? isBold(style), size ?? style.fs);

const middleOf = (values: readonly number[]) => values.toSorted((a, b) => a - b)[Math.floor((values.length - 1) / 2)];

function stand(paragraph: Paragraph, { u, n }: FragmentStyle): Standing {
  const { lines, flow } = paragraph;
  const lefts = lines.map(({ origin }) => dot(origin, u));
  const bases = lines.map(({ origin }) => dot(origin, n));
  const style = dominantStyle(lines.flatMap(line => line.cells));
  return {
    paragraph,
    signature: styleSignature(style),
    look: lookOf(isBold(style), style.fs),
    isItem: LIST_ITEM.test(flow.text),
    left: lefts[0] as number,
    from: Math.min(...lefts),
    to: Math.max(...lines.map(line => dot(inkEnd(line), u))),
    first: bases[0] as number,
    last: bases.at(-1) as number,
    wrapped: bases.flatMap((base, index) =>
      index > 0 && flow.text.charAt((flow.starts[index] as number) - 1) !== '\n'
        ? (bases[index - 1] as number) - base
        : [],
    ),
  };
}

/** `added` is the first letter of a new paragraph: below a heading, it is like those whose look it has. */
export function neighboursOf(block: OldBlock, text: PageText, added?: EditedLetter): Neighbours {
  const { style } = block;
  const printed = stand(block, style);
  const isTurned = !!block.lines[0].fromRight;
  const runs = new Set(block.lines.flatMap(line => line.runs));
  const others = standingIn(text, style).filter(
    ({ paragraph: { lines, flow } }) => !runs.has(lines[0].runs[0]) && !MARK.test(flow.text),
  );
  const away = ({ first, last }: Standing) => Math.min(Math.abs(first - printed.last), Math.abs(printed.first - last));
  others.sort((a, b) => away(a) - away(b));
  const look = block.lines.length === 1 && added ? lookOfLetter(added) : printed.look;
  const model = look === printed.look ? undefined : others.find(other => other.look === look);
  const own = { ...printed, signature: model?.signature ?? printed.signature };
  const alike = others.filter(other => other.signature === own.signature);
  const longest = alike.filter(({ wrapped }) => wrapped.length);
  const like = longest.find(other => other.isItem === own.isItem && Math.abs(other.left - own.left) < SAME_PLACE);
  const second = like?.paragraph.lines[1];
  const beside = longest.find(other => !other.isItem && Math.abs(other.from - own.left) < SAME_PLACE);
  const around = longest.filter(
    ({ from, to }) => from < own.left + SAME_PLACE && to > own.left && own.left - from < MOST_INDENT * style.fs,
  );
  const justified = around.filter(({ paragraph }) => alignmentOf(paragraph.lines, style.u) === 'justify');
  return {
    spacing: middleOf(own.wrapped) ?? middleOf(longest[0]?.wrapped ?? []),
    step: () => stepWithin(block) ?? stepAmong(own, alike, [own, ...others], style.fs),
    bodyLeft: isTurned ? undefined : second && dot(second.origin, style.u),
    setIn: !isTurned && beside && beside.left > beside.from + SAME_PLACE ? beside.left : undefined,
    justifiedTo: !isTurned && 2 * justified.length > around.length ? justified[0]?.to : undefined,
  };
}

/** Between the paragraphs that the block has already, such as the items of a list. */
function stepWithin({ lines, flow, style: { n } }: OldBlock): number | undefined {
  const steps = lines.slice(1).flatMap((line, index) => {
    const before = lines[index] as FragmentLine;
    const isEnded = flow.text.charAt((flow.starts[index + 1] as number) - 1) === '\n';
    const isText = !isBlank(lineText(line.cells)) && !isBlank(lineText(before.cells));
    return isEnded && isText ? dot(before.origin, n) - dot(line.origin, n) : [];
  });
  return middleOf(steps);
}

/** Between two that follow each other, the nearest ones of the same kind. */
function stepAmong(own: Standing, alike: readonly Standing[], all: readonly Standing[], fs: number) {
  let [step, fewest] = [undefined as number | undefined, Infinity];
  for (const above of [own, ...alike]) {
    const below = nextBelow(above, all);
    if (!below || below.signature !== own.signature || above.last - below.first > FAR * fs) continue;
    if (isParted(above, below, all)) continue;
    const otherKinds = [above, below].filter(({ isItem }) => isItem !== own.isItem).length;
    // The rows of a table are no paragraphs that follow each other.
    if (otherKinds >= fewest || (isInRow(above, all, fs) && isInRow(below, all, fs))) continue;
    [step, fewest] = [above.last - below.first, otherKinds];
    if (!otherKinds) break;
  }
  return step;
}

const sharesColumn = (a: Standing, b: Standing) => Math.min(a.to, b.to) - Math.max(a.from, b.from) > 2;

function nextBelow(above: Standing, all: readonly Standing[]): Standing | undefined {
  return all
    .filter(other => other !== above && other.first < above.last && sharesColumn(above, other))
    .reduce<Standing | undefined>((next, other) => (next && next.first >= other.first ? next : other), undefined);
}

/** A heading can be shorter than the text below it: that doesn't follow what ends above, beside the heading. */
const isParted = (above: Standing, below: Standing, all: readonly Standing[]) =>
  all.some(other => other.first < above.last && other.last > below.first && sharesColumn(other, below));

/** Another text begins beside it, at the same height. */
const isInRow = (cell: Standing, all: readonly Standing[], fs: number) =>
  all.some(other => other !== cell && Math.abs(other.first - cell.first) < 0.2 * fs && !sharesColumn(cell, other));
