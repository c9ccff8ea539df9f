// Lines that the page draws under its letters or through them: they go with their text.
import { dot, inflate, isInRect, type Rect } from '../../../geometry/geometry';
import { type DrawnLine, drawnLines } from '../../drawnLines';
import type { BlockLines } from '../../lines/buildBlocks';
import { buildLines, type FragmentLine } from '../../lines/buildLines';
import { PageLines } from '../../lines/pageLines';
import { paragraphsOf } from '../../lines/paragraphs';
import { blockInfo, type TextBlock } from '../../lines/textBlocks';
import type { PageText } from '../../pageText';
import { type OldBlock, type OldLetter, readBlock } from '../letters/oldBlock';

export interface PrintedUnderline {
  kind: 'underline' | 'strike';
  drawn: DrawnLine;
  /** Above the baseline. */
  up: number;
}

/** Of the font size: how far such lines lie above the baseline, and how thick they are at most. */
const HEIGHTS = { underline: [-0.4, 0], strike: [0.15, 0.5] } as const;
const THICKEST = 0.14;
/** A rule that reaches further beyond the letters belongs to a table or a form. */
const BEYOND = 0.3;

/** For each letter that has some. */
export type Underlined = ReadonlyMap<OldLetter, readonly PrintedUnderline[]>;

const NONE: Underlined = new Map();

export function underlinesOf({ lines, letters }: Pick<OldBlock, 'lines' | 'letters'>, text: PageText): Underlined {
  const drawn = drawnLines(text);
  if (!drawn.length) return NONE;
  const underlined = new Map<OldLetter, PrintedUnderline[]>();
  for (const [index, line] of lines.entries())
    for (const rule of drawn) {
      const found = underline(line, letters[index] ?? [], rule);
      if (!found || isOfBox(rule, drawn)) continue;
      for (const letter of found.under) underlined.set(letter, [...(underlined.get(letter) ?? []), found]);
    }
  return underlined;
}

/** In points. */
const TOUCHING = 1;

/** Another line leads away from one of its ends: the label of a box may be just as wide. */
const isOfBox = ({ from, to }: DrawnLine, drawn: readonly DrawnLine[]) =>
  drawn.some(({ from: [x1, y1], to: [x2, y2] }) => {
    const isAcross = x2 - x1 > y2 - y1 !== to[0] - from[0] > to[1] - from[1];
    const area: Rect = inflate([x1, y1, x2, y2], TOUCHING);
    return isAcross && (isInRect(from, area) || isInRect(to, area));
  });

function underline(
  { origin, fromRight, style: { u, n, fs, font } }: FragmentLine,
  letters: readonly OldLetter[],
  drawn: DrawnLine,
): (PrintedUnderline & { under: readonly OldLetter[] }) | undefined {
  const base = dot(origin, n);
  const up = dot(drawn.from, n) - base;
  if (font.vertical || Math.abs(up) > fs || Math.abs(dot(drawn.to, n) - base - up) > 0.1) return undefined;
  if (drawn.width > Math.max(0.8, THICKEST * fs)) return undefined;
  const kind = (['underline', 'strike'] as const).find(
    kind => up > HEIGHTS[kind][0] * fs && up <= HEIGHTS[kind][1] * fs,
  );
  if (!kind) return undefined;
  const side = fromRight ? -1 : 1;
  const [from, to] = [side * dot(drawn.from, u), side * dot(drawn.to, u)].sort((a, b) => a - b) as [number, number];
  const under = letters.filter(letter => {
    const middle = (letter.from + letter.to) / 2;
    return middle > from && middle < to;
  });
  const [first, last] = [under[0], under.at(-1)];
  // A sign may stand in a box of its own.
  if (!first || !last || !under.some(({ text }) => /[\p{L}\p{N}█]/u.test(text))) return undefined;
  if (Math.abs(from - first.from) > BEYOND * fs || Math.abs(to - last.to) > BEYOND * fs) return undefined;
  return { kind, drawn, up, under };
}

/** The paragraphs of a page as they are edited: their letters know of these lines. */
export function editableBlocks(text: PageText): TextBlock[] {
  const lines = buildLines(text.runs);
  const page = new PageLines(lines);
  const drawn = drawnLines(text);
  return paragraphsOf(lines, () => drawn).map(({ lines: block, flow }) => {
    const info = blockInfo(block, flow);
    const [x1, y1, x2, y2] = info.bbox;
    const isNear = drawn.some(({ from, to }) => to[0] > x1 && from[0] < x2 && to[1] > y1 - 2 && from[1] < y2 + 2);
    return isNear ? withUnderlines(info, block, page, text) : info;
  });
}

function withUnderlines(info: TextBlock, lines: BlockLines, page: PageLines, text: PageText): TextBlock {
  const block = readBlock(lines, page);
  const underlined = underlinesOf(block, text);
  if (!underlined.size) return info;
  const kindsAt = (at: number) => {
    const letter = block.units[at] ?? block.units[at - 1];
    return new Set((letter && underlined.get(letter))?.map(({ kind }) => kind));
  };
  const spans = info.spans.flatMap(span => {
    const parts: TextBlock['spans'] = [];
    for (let at = span.start; at < span.end; at++) {
      const kinds = kindsAt(at);
      const last = parts.at(-1);
      if (last && !!last.underline === kinds.has('underline') && !!last.strike === kinds.has('strike'))
        last.end = at + 1;
      else
        parts.push({
          ...span,
          start: at,
          end: at + 1,
          ...(kinds.has('underline') && { underline: true }),
          ...(kinds.has('strike') && { strike: true }),
        });
    }
    return parts;
  });
  return { ...info, spans };
}
