/*
 * Writes placed glyphs as text objects. writeMarks gathers neighbouring marks that need the same
 * settings, settingsOf spells these out once per object, and showMarks turns the marks into
 * strings and shifts. It returns a function of an offset, so that a shadow repeats the same glyphs
 * elsewhere without encoding them again.
 */
import { formatName, formatNumber, hexString } from '../../content/writeContent';
import { moveAlong, type Point } from '../../document/geometry';
import type { TextFragment } from '../pageText';
import type { PageWriter } from './pageWriter';
import type { Mark, Pen } from './pen';

type FontNames = Pick<PageWriter, 'nameOf' | 'encode'>;

/** Glyphs at their place on the page. */
export interface PlacedMark extends Mark {
  at: Point;
  u: Point;
  /** The fragment whose place in the content they take. */
  run: TextFragment;
}

/** Lines up what follows each other in one pen, and shows it in as few operations as its places allow. */
export function writeMarks(marks: readonly PlacedMark[], fonts: FontNames): string {
  const lines: string[] = [];
  for (let first = 0, end = 0; first < marks.length; first = end) {
    const { pen, u } = marks[first] as PlacedMark;
    const settings = settingsOf(pen, fonts);
    const shadows = JSON.stringify(pen.shadows ?? []);
    end = first + 1;
    // A group that begins with an upright pen holds just that mark.
    while (end < marks.length && !pen.upright) {
      const next = (marks[end] as PlacedMark).pen;
      // Different pens may share a text object if they write the same settings and shadows. Their
      // `linear` isn't compared here: it goes into the `Tm` that showMarks writes.
      if (next !== pen && (settingsOf(next, fonts) !== settings || JSON.stringify(next.shadows ?? []) !== shadows))
        break;
      end++;
    }
    const shown = showMarks(marks.slice(first, end), u, fonts);
    lines.push(`BT ${settings}\n${shown([0, 0])}ET`);
    for (const { offset, fill, tr } of pen.shadows ?? [])
      lines.push(`BT ${settingsOf({ ...pen, fill, tr }, fonts)}\n${shown(offset)}ET`);
  }
  return lines.join('\n');
}

function settingsOf({ font, size, tc, tz, ts, tr, fill, outline }: Pen, fonts: FontNames) {
  // Written out even when zero, because text state outlasts a text object and earlier values would
  // carry over.
  const numbers = [`${formatNumber(tc)} Tc 0 Tw`, `${formatNumber(tz)} Tz`, `${formatNumber(ts)} Ts`, `${tr} Tr`];
  const stroke = outline ? ` ${outline.color} ${formatNumber(outline.width)} w` : '';
  return `${formatName(fonts.nameOf(font))} ${formatNumber(size)} Tf ${numbers.join(' ')} ${fill}${stroke}`;
}

/** As text that can be written at several offsets. */
function showMarks(marks: readonly PlacedMark[], u: Point, fonts: FontNames) {
  const stretches: { at: Point; pen: Pen; items: string[] }[] = [];
  let expected: Point | undefined;
  for (const { at, pen, shown, advance } of marks) {
    const string = typeof shown === 'string' ? fonts.encode(pen.font, shown) : hexString(shown);
    const unit = pen.size * pen.th * pen.sx;
    const [right, up] = expected ? [at[0] - expected[0], at[1] - expected[1]] : [0, 0];
    const along = right * u[0] + up * u[1];
    // The distance across the line. A `TJ` shift moves only along it, so a mark that is off the
    // line, or has another `linear`, needs its own `Tm`. A zero `unit` does too, as the shift is
    // divided by it.
    const aside = up * u[0] - right * u[1];
    const last = stretches.at(-1);
    if (!last || !expected || Math.abs(aside) > 0.001 || !unit || pen.linear.some((v, i) => v !== last.pen.linear[i])) {
      stretches.push({ at, pen, items: [string] });
    } else {
      // In thousandths of the text size, and subtracted by `TJ`: a gap of 2 with a unit of 10
      // gives -200.
      const shift = formatNumber((-along * 1000) / unit);
      if (Math.abs(along) < 0.0005) last.items.push(string);
      else last.items.push(shift, string);
    }
    // `advance` has to include the character spacing, which `Tc` adds by itself; otherwise the
    // shift would add it again.
    expected = moveAlong(at, u, advance);
  }
  return (offset: Point) =>
    stretches
      .map(({ at, pen, items }) => {
        const matrix = [...pen.linear, at[0] + offset[0], at[1] + offset[1]].map(formatNumber).join(' ');
        // Neighbours without a shift merge: <01> <02> becomes <0102>, while <01> -200 <02> stays
        // apart.
        return `${matrix} Tm [${items.join('').includes('>') ? joined(items) : ''}] TJ\n`;
      })
      .join('');
}

/** Strings that follow each other become one. */
const joined = (items: readonly string[]) => items.join(' ').replaceAll('> <', '');
