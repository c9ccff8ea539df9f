import type { DocxLine, DocxPage } from '../pages/exportPage';

/** Fewer of them are no numbering. */
const FEWEST = 5;

/** Pages without the numbers of their lines, which pleadings have in the margin, and how many pages had some. */
export function stripLineNumbers(pages: readonly DocxPage[]): { pages: DocxPage[]; found: number } {
  let found = 0;
  const stripped = pages.map(page => {
    const numbered = page.lines.filter(line => isNumbered(line, page)).toSorted((a, b) => b.y - a.y);
    const numbers = numbered.map(({ segments }) => Number(segments[0]?.text));
    const rising = numbers.filter((number, index) => index > 0 && number > (numbers[index - 1] ?? 0)).length;
    if (numbered.length < FEWEST || rising < 0.8 * (numbered.length - 1)) return page;
    found++;
    const lines = page.lines.flatMap(line => {
      const segments = numbered.includes(line) ? line.segments.slice(1) : line.segments;
      return segments.length ? [{ ...line, segments }] : [];
    });
    return { ...page, lines };
  });
  return { pages: stripped, found };
}

function isNumbered({ segments: [first] }: DocxLine, { width }: DocxPage) {
  return !!first && /^\d{1,2}$/.test(first.text.trim()) && first.x + first.width < 0.2 * width;
}
