import { areaOf, type Rect } from '../../geometry/geometry';
import type { DocxLine, DocxPage, DocxSegment, HexColor, RuleLine, ShadeRect, WebLink } from '../pages/exportPage';
import { readableSigns } from './symbolSigns';

export interface BodySegment extends DocxSegment {
  shade?: HexColor;
  /** The links that touch the line. */
  links?: WebLink[];
}

/** A line with what is drawn around it. */
export interface BodyLine extends DocxLine {
  segments: BodySegment[];
  shade?: HexColor;
  box?: HexColor;
  /** Of its frame, or else of its shade. */
  ground?: Rect;
  ruleAbove?: HexColor;
  ruleBelow?: HexColor;
  /** The heights of these two. */
  ruleHeights?: { above?: number; below?: number };
  /** Of a list of parties: who it is, and his name. */
  party?: true;
  /** How far above and below it the lines of a long text stand that became part of it. */
  reach?: number;
  /** Where the text of an item begins, after its number or bullet. */
  labelled?: number;
}

type Surroundings = Pick<DocxPage, 'shades' | 'boxes' | 'rules' | 'links' | 'drawnTables'>;

export function decorateLines(
  { shades, boxes, rules, links, drawnTables = [] }: Surroundings,
  lines: readonly DocxLine[],
): BodyLine[] {
  const bySize = shades.toSorted((a, b) => areaOf(a.rect) - areaOf(b.rect));
  const decorated = lines.flatMap((line): BodyLine[] => {
    const [left, right] = extentOf(line);
    const shade = bySize.find(holds(line.y, left, right));
    const box = boxes.find(holds(line.y, left, right));
    const ground = box?.rect ?? shade?.rect;
    const segments = line.segments.map((segment): BodySegment => {
      const behind = bySize.find(holds(line.y, segment.x, segment.x + segment.width))?.color;
      const touching = links.filter(
        ({ rect: [x1, y1, x2, y2] }) =>
          line.y >= y1 - 2 && line.y <= y2 + 2 && segment.x < x2 && segment.x + segment.width > x1,
      );
      return {
        ...readableSigns(segment),
        ...(behind && { shade: behind }),
        ...(touching.length > 0 && { links: touching }),
      };
    });
    const readable = segments.filter(({ text }) => text.trim());
    if (!readable.length) return [];
    const looks = { ...(shade && { shade: shade.color }), ...(box && { box: box.color }), ...(ground && { ground }) };
    return [{ ...line, segments: readable, ...looks }];
  });

  const isOfTable = ({ y, x1, x2 }: RuleLine) =>
    drawnTables.some(
      ({ xs, ys }) => y < (ys[0] ?? 0) + 3 && y > (ys.at(-1) ?? 0) - 3 && x1 < (xs.at(-1) ?? 0) && x2 > (xs[0] ?? 0),
    );
  for (const rule of rules) {
    if (isOfTable(rule) || decorated.some(line => underlines(rule, line))) continue;
    const { y, x1, x2, color } = rule;
    const near = decorated.filter(({ segments }) => segments.some(({ x, width }) => x < x2 && x + width > x1));
    const above = near.filter(line => line.y > y && line.y - y < 2.5 * line.size);
    const below = near.filter(line => line.y + line.size <= y && y - line.y - line.size < 2 * line.size);
    const lowest = above.reduce<BodyLine | undefined>(
      (best, line) => (best && best.y <= line.y ? best : line),
      undefined,
    );
    const highest = below.reduce<BodyLine | undefined>(
      (best, line) => (best && best.y >= line.y ? best : line),
      undefined,
    );
    if (lowest) {
      lowest.ruleBelow = color;
      lowest.ruleHeights = { ...lowest.ruleHeights, below: y };
    } else if (highest) {
      highest.ruleAbove = color;
      highest.ruleHeights = { ...highest.ruleHeights, above: y };
    }
  }
  return decorated;
}

/** A rule under a text is no frame of a paragraph: it is as long as the words, and touches them. */
function underlines({ y, x1, x2 }: RuleLine, line: BodyLine) {
  if (y > line.y || y < line.y - 0.35 * line.size) return false;
  const [left, right] = extentOf(line);
  return x1 > left - 2 && x2 < right + 2;
}

const holds =
  (y: number, left: number, right: number) =>
  ({ rect: [x1, y1, x2, y2] }: ShadeRect) =>
    y >= y1 - 1 && y <= y2 && x1 - 2 <= left && right <= x2 + 2;

export function extentOf({ segments }: DocxLine): [left: number, right: number] {
  const last = segments.at(-1);
  return [segments[0]?.x ?? 0, last ? last.x + last.width : 0];
}
