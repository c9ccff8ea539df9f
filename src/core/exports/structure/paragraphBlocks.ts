/*
 * Joins lines, in the order given, into blocks by comparing each with the one just before it. A
 * line either adds its runs to the last block or opens a new one, whose size, weight, tag and
 * colours come from that first line.
 */
import type { WebLink } from '../pages/exportPage';
import type { BodyLine } from './decorateLines';
import type { ParagraphBlock } from './exportStructure';
import { joinRuns, lineRuns } from './runs';

/** Lines become paragraphs. One with a link is a paragraph of its own. */
export function paragraphBlocks(lines: readonly BodyLine[], links: readonly WebLink[]): ParagraphBlock[] {
  const blocks: ParagraphBlock[] = [];
  let before: BodyLine | undefined;
  for (const line of lines) {
    const link = linkOf(line, links);
    const open = blocks.at(-1);
    if (before && open && !open.link && !link && goesOn(before, line)) {
      joinRuns(open.runs, lineRuns(line));
      // No line joins after a rule below, so this one ends the block.
      if (line.ruleBelow) open.ruleBelow = line.ruleBelow;
    } else {
      blocks.push(blockOf(line, link));
    }
    before = line;
  }
  return blocks;
}

function blockOf(line: BodyLine, link: string | undefined): ParagraphBlock {
  const { size, bold, tag, shade, box, ruleAbove, ruleBelow, columnBreak } = line;
  return {
    runs: lineRuns(line),
    size,
    bold,
    ...(tag && { role: tag.role }),
    ...(tag?.list && { list: tag.list }),
    ...(shade && { shade }),
    ...(box && { box }),
    ...(ruleAbove && { ruleAbove }),
    ...(ruleBelow && { ruleBelow }),
    ...(columnBreak && { columnBreak }),
    ...(link && { link }),
  };
}

/**
 * Baselines have to go down by less than 1.6 text sizes: at size 10, 15 points go on and 16 do
 * not. A line level with the last or higher, as at the top of a next column, starts anew.
 */
function goesOn(before: BodyLine, line: BodyLine) {
  const isItem = line.tag?.role === 'li' || line.tag?.role === 'ol';
  const down = before.y - line.y;
  return (
    before.tag?.role === line.tag?.role &&
    (!isItem || before.tag?.element === line.tag?.element) &&
    Math.abs(before.size - line.size) < 0.5 &&
    before.bold === line.bold &&
    before.shade === line.shade &&
    before.box === line.box &&
    !before.ruleBelow &&
    !line.ruleAbove &&
    !line.columnBreak &&
    down > 0 &&
    down < 1.6 * line.size
  );
}

/**
 * The first link whose area, with 2 points to spare in height, meets a segment wins.
 */
const linkOf = ({ y, segments }: BodyLine, links: readonly WebLink[]) =>
  links.find(
    ({ rect: [x1, y1, x2, y2] }) =>
      y >= y1 - 2 && y <= y2 + 2 && segments.some(({ x, width }) => x < x2 && x + width > x1),
  )?.url;
