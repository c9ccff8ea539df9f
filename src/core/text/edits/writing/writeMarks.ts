import { formatName, formatNumber, hexString } from '../../../content/writeContent';
import { dot, moveAlong, type Point, vectorBetween } from '../../../geometry/geometry';
import type { ActualText } from '../../glyphs/markedContent';
import type { TextFragment } from '../../pageText';
import type { Mark, Pen } from '../letters/pen';
import type { PageWriter } from './pageWriter';

type FontNames = Pick<PageWriter, 'nameOf' | 'encode'>;

/** What is drawn together, at its place on the page. */
export interface WrittenMark extends Pick<Mark, 'pen' | 'shown' | 'advance'> {
  at: Point;
  u: Point;
  /** What the file says in the place of this glyph and perhaps its neighbours. */
  actual?: ActualText | undefined;
}

export interface PlacedMark extends WrittenMark, Mark {
  /** The fragment whose place in the content they take. */
  run: TextFragment;
}

/** In as few operations as the places of the glyphs allow. */
export function writeMarks(marks: readonly WrittenMark[], fonts: FontNames): string {
  const parts: string[] = [];
  /** What a `TJ` has so far, and where the pen stands after it. */
  let items: string[] = [];
  let end: Point = [0, 0];
  let settings = '';
  let before: Pen | undefined;
  let said: ActualText | undefined;
  const show = () => items.length && parts.push(`[${items.join('')}] TJ`);
  function say(actual: ActualText | undefined) {
    if (actual === said) return;
    show();
    items = [];
    if (said) parts.push('EMC');
    if (actual) parts.push(`/Span <</ActualText ${hexString(actual.written)}>> BDC`);
    said = actual;
  }

  const actualTexts = wholeActualTexts(marks);
  for (const [index, { at, u, pen, shown, advance }] of marks.entries()) {
    say(actualTexts[index]);
    const wanted = pen === before ? settings : settingsOf(pen, fonts);
    const step = vectorBetween(end, at);
    const along = dot(step, u);
    const unit = pen.size * pen.th * pen.sx;
    const goesOn =
      before && settings === wanted && sameTurn(before, pen) && unit && Math.abs(dot(step, [-u[1], u[0]])) < 0.001;
    if (!goesOn) {
      show();
      if (settings !== wanted) parts.push(wanted);
      parts.push(`${numbers([...pen.linear, ...at])} Tm`);
      items = [];
    } else if (Math.abs(along) > 0.0005) items.push(formatNumber((-along * 1000) / unit));
    items.push(typeof shown === 'string' ? fonts.encode(pen.font, shown) : hexString(shown));
    [settings, before] = [wanted, pen];
    end = moveAlong(at, u, advance);
  }
  say(undefined);
  show();
  return `BT\n${parts.join('\n')}\nET`.replaceAll('><', '');
}

/** By mark, where all glyphs that the text stands for are still together. */
function wholeActualTexts(marks: readonly WrittenMark[]): (ActualText | undefined)[] {
  const starts = marks.flatMap(({ actual }, index) => (index && actual === marks[index - 1]?.actual ? [] : index));
  return starts.flatMap((start, rank) => {
    const count = (starts[rank + 1] ?? marks.length) - start;
    const actual = marks[start]?.actual;
    return new Array(count).fill(actual?.glyphs === count ? actual : undefined);
  });
}

const numbers = (values: readonly number[]) => values.map(formatNumber).join(' ');

function settingsOf({ font, size, tc, tz, ts, tr, fill, outline }: Pen, fonts: FontNames) {
  const stroke = outline ? ` ${outline.color} ${formatNumber(outline.width)} w` : '';
  const spacing = `${formatNumber(tc)} Tc 0 Tw ${formatNumber(tz)} Tz ${formatNumber(ts)} Ts`;
  return `${formatName(fonts.nameOf(font))} ${formatNumber(size)} Tf ${spacing} ${tr} Tr ${fill}${stroke}`;
}

const sameTurn = (a: Pen, b: Pen) => !b.upright && a.linear.every((value, index) => value === b.linear[index]);
