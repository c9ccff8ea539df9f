import { strokeOf } from '../../../content/fill';
import { fillColor, formatNumber, operator } from '../../../content/writeContent';
import type { Rgb } from '../../../geometry/color';
import { sameColor } from '../../../geometry/color';
import type { Point } from '../../../geometry/geometry';
import { scriptRise, shownSize } from '../../../textStyle/textStyle';
import { isBlank } from '../../lines/cells';
import { decorationStrokes } from '../../lines/decorationStrokes';
import type { EditedLetter } from '../letters/newLetters';
import { ascentOf, type BlockPlan, descentOf, type MovedLine, type NewLine, pointIn } from '../planBlock';

const numbers = (values: readonly number[]) => values.map(formatNumber).join(' ');

interface Span {
  letter: EditedLetter;
  from: number;
  to: number;
}

/** The space to the next line stands after the last word: on the left of Arabic and Hebrew. */
const isBeside = (along: number, start: number, end: number) => along >= end || along < start - 0.001;

/** The stretches of a line for which the edit says the same. */
function spansOf(
  { letters, start, end }: NewLine,
  says: (letter: EditedLetter) => boolean,
  alike: (a: EditedLetter, b: EditedLetter) => boolean,
) {
  const spans: Span[] = [];
  let open: Span | undefined;
  for (const { letter, along } of letters) {
    // The space after the last word belongs to no line.
    if (isBeside(along, start, end) || !says(letter)) open = undefined;
    else if (open && alike(open.letter, letter)) open.to = along + letter.width;
    else {
      open = { letter, from: along, to: along + letter.width };
      spans.push(open);
    }
  }
  return spans;
}

const fillOf = ({ marks, run }: EditedLetter) => marks[0]?.pen.fill ?? run.style.fill.ops;

/** What lies behind and over the letters of a line. */
export function decorationsOf(plan: BlockPlan, line: NewLine) {
  const at = (along: number, up: number) => numbers(pointIn(plan, along, line.across + up));
  const sizeOf = ({ edit, run }: EditedLetter) => edit.size ?? run.style.fs;
  const isAsHigh = (a: EditedLetter, b: EditedLetter) => sizeOf(a) === sizeOf(b);

  const lit = spansOf(
    line,
    letter => letter.edit.highlight !== undefined,
    (a, b) => isAsHigh(a, b) && sameColor(a.edit.highlight as Rgb, b.edit.highlight as Rgb),
  );
  const behind = lit.map(({ letter, from, to }) => {
    const scale = sizeOf(letter) / plan.style.fs;
    const [up, down] = [ascentOf(plan) * scale, descentOf(plan) * scale];
    const corners = `${at(from, down)} m ${at(to, down)} l ${at(to, up)} l ${at(from, up)} l`;
    return `q ${fillColor(letter.edit.highlight as Rgb)} ${corners} h f Q\n`;
  });

  const over = (['underline', 'strike'] as const).flatMap(kind => {
    const alike = (a: EditedLetter, b: EditedLetter) =>
      fillOf(a) === fillOf(b) &&
      a.edit.script === b.edit.script &&
      (kind === 'strike' || a.edit.underlineStyle === b.edit.underlineStyle);
    return spansOf(line, letter => letter.edit[kind] === true, alike).flatMap(({ letter, from, to }) => {
      const { script } = letter.edit;
      const size = shownSize({ size: sizeOf(letter), script });
      const rise = scriptRise({ size: sizeOf(letter), script });
      const strokes = decorationStrokes(size, { [kind]: true, underlineStyle: letter.edit.underlineStyle });
      return strokes.map(({ dy, width, dash }) => {
        const dashes = dash.length ? ` [${numbers(dash)}] 0 d` : '';
        return `q ${strokeOf(fillOf(letter))} ${formatNumber(width)} w${dashes} ${at(from, dy + rise)} m ${at(to, dy + rise)} l S Q\n`;
      });
    });
  });
  return { behind: behind.join(''), over: over.join('') + printedStrokes(plan, line) };
}

interface Stroke {
  from: number;
  to: number;
  up: number;
  width: number;
  color: string;
}

/** The lines that the page has drawn with the old letters, as long as the text that has their look now. */
function printedStrokes(plan: BlockPlan, { letters, across, start, end }: NewLine): string {
  if (!plan.underlined.size) return '';
  const strokes: Stroke[] = [];
  let open = new Map<string, Stroke>();
  for (const { letter, along } of letters) {
    const { like, edit, run, old } = letter;
    const next: typeof open = new Map();
    for (const { kind, up, drawn } of isBeside(along, start, end) ? [] : (plan.underlined.get(like) ?? [])) {
      if (edit[kind] !== undefined) continue;
      const scale = edit.size ? edit.size / run.style.fs : 1;
      const color = edit.color ? strokeOf(fillOf(letter)) : drawn.color;
      const look = { up: up * scale, width: drawn.width * scale, color };
      const key = [kind, look.up.toFixed(1), look.width.toFixed(2), color].join();
      const stroke = open.get(key) ?? { from: along, to: along, ...look };
      if (!open.has(key)) strokes.push(stroke);
      next.set(key, stroke);
      // A new space belongs to it only if the word after it does.
      if (old || !isBlank(letter.text)) stroke.to = along + letter.width;
    }
    open = next;
  }
  return strokes
    .filter(({ from, to }) => to > from)
    .map(({ from, to, up, ...pen }) =>
      strokeBetween(pointIn(plan, from, across + up), pointIn(plan, to, across + up), pen),
    )
    .join('');
}

const strokeBetween = (from: Point, to: Point, { width, color }: Pick<Stroke, 'width' | 'color'>) =>
  `q ${color} ${formatNumber(width)} w ${numbers(from)} m ${numbers(to)} l S Q\n`;

/** The lines under a line of text that only moves. */
export const movedUnderlines = ({ underlines, by }: MovedLine) =>
  underlines.map(({ drawn }) => strokeBetween(moved(drawn.from, by), moved(drawn.to, by), drawn)).join('');

const moved = ([x, y]: Point, by: Point): Point => [x + by[0], y + by[1]];

/** The corners of the border and the shading, as along and across. */
export function frameArea(plan: BlockPlan) {
  const {
    edit: { style = {} },
    composed,
  } = plan;
  if (!(style.border || style.shading) || !composed.some(({ start, end }) => end > start)) return undefined;
  const padding = Math.max(2, (style.border?.width ?? 0) + 1.5);
  return {
    from: Math.min(...composed.map(line => line.start)) - padding,
    to: Math.max(...composed.map(line => line.end)) + padding,
    low: Math.min(...composed.map(line => line.across)) + descentOf(plan) - padding,
    high: Math.max(...composed.map(line => line.across)) + ascentOf(plan) + padding,
  };
}

export function frameOf(plan: BlockPlan) {
  const area = frameArea(plan);
  if (!area) return {};
  const { border, shading } = plan.edit.style ?? {};
  const corner = (along: number, across: number) => numbers(pointIn(plan, along, across));
  const { from, to, low, high } = area;
  const outline = `${corner(from, low)} m ${corner(to, low)} l ${corner(to, high)} l ${corner(from, high)} l h`;
  return {
    behind: shading && `q ${fillColor(shading)} ${outline} f Q\n`,
    over:
      border && border.width > 0
        ? `q ${operator('RG', ...border.color)} ${operator('w', border.width)} ${outline} S Q\n`
        : '',
  };
}
