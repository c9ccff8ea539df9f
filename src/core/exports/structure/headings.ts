import type { HeadingRole } from '../pages/exportPage';
import type { Draft } from './paragraphs';
import { textOf } from './runs';

/** A file without tags shows its headings by their size, or by bold letters above a text. */
export function markHeadings(drafts: readonly Draft[], textSize: number): void {
  if (drafts.some(({ block }) => block.role?.startsWith('h'))) return;
  const found = drafts.filter((draft, index) => isHeading(draft, drafts[index + 1], textSize));
  // In a form or on a poster, size says something else.
  if (found.length > drafts.length / 2) return;
  const levelOf = ({ block }: Draft) => Math.round(block.size * 2) + (isBold(block) ? 0.5 : 0);
  const levels = headingLevels(found.map(levelOf));
  for (const draft of found) {
    draft.block.role = `h${Math.min(6, levels.get(levelOf(draft)) ?? 1)}` as HeadingRole;
  }
}

/**
 * The level of each size is one below that under which it mostly stands: the large letters of a title page count
 * little.
 */
function headingLevels(sizes: readonly number[]): Map<number, number> {
  const above = new Map<number, number[]>();
  const open: number[] = [];
  for (const size of sizes) {
    while (open.length && (open.at(-1) ?? 0) <= size) open.pop();
    above.set(size, [...(above.get(size) ?? []), open.at(-1) ?? Infinity]);
    open.push(size);
  }
  const levels = new Map<number, number>();
  for (const [size, parents] of [...above].toSorted(([a], [b]) => b - a)) {
    const count = (parent: number) => parents.filter(other => other === parent).length;
    const parent = parents.reduce((most, each) => (count(each) > count(most) ? each : most));
    levels.set(size, (levels.get(parent) ?? 0) + 1);
  }
  return levels;
}

const isBold = ({ runs }: Draft['block']) => runs.every(({ bold, text }) => bold || !text.trim());

const HEADING_NUMBER =
  /^(?:\d+(?:\.\d+)*\.?|[IVX]+\.|[A-Z]\.|(?:article|chapitre|titre|section|annexe|partie)\s\S+)\s/i;

function isHeading({ block, lines }: Draft, next: Draft | undefined, textSize: number): boolean {
  const text = textOf(block.runs);
  if (
    block.role ||
    text.length > 150 ||
    lines.length > 3 ||
    !/\p{L}{2}/u.test(text) ||
    block.leader ||
    /[,;]$/.test(text)
  )
    return false;
  if (block.size >= 1.15 * textSize) return true;
  if (!next || block.size < textSize - 0.5 || !isBold(block) || isBold(next.block) || /[.:]$/.test(text)) return false;
  const isNumbered = HEADING_NUMBER.test(text);
  return lines.length === 1 && (isNumbered || ((block.space ?? 0) > 0.4 * block.size && next.lines.length > 1));
}
