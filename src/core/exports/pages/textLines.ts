// Pages as plain lines, for exports that keep the text alone.
import { PartedWords } from '../../text/hyphens/partedWords';
import { edgeShape } from '../../text/lines/edgeShape';
import { raisedBeside } from '../../text/raisedDigits';
import type { DocxLine, DocxSegment, TextLine } from './exportPage';

export const textLines = (lines: readonly DocxLine[], gap = ' '): TextLine[] =>
  lines.map(({ segments, y, size, bold }) => ({ text: segments.map(plainText).join(gap), y, size, bold }));

/** Without looks, the number of a note would be read as a part of the amount beside it. */
function plainText({ text, pieces = [] }: DocxSegment) {
  if (!pieces.some(({ script }) => script === 'super') || pieces.map(({ text }) => text).join('') !== text) return text;
  // Browsers draw each digit alone.
  const stretches: { text: string; isRaised: boolean }[] = [];
  for (const { text, script } of pieces) {
    const isRaised = script === 'super';
    const last = stretches.at(-1);
    if (last?.isRaised === isRaised) last.text += text;
    else stretches.push({ text, isRaised });
  }
  return stretches
    .map(({ text, isRaised }, at) =>
      isRaised ? raisedBeside(text, stretches[at - 1]?.text, stretches[at + 1]?.text) : text,
    )
    .join('');
}

/** The text that is to be found in all of them, numbers aside. */
export interface RepeatedEdges {
  header: string | null;
  footer: string | null;
}

/** The share of the pages on which a header or a footer stands. */
const MOST_PAGES = 0.6;

/** The first and the last line that repeat over the pages, each given as the texts of its lines. */
export function repeatedEdges(pages: readonly (readonly string[])[]): RepeatedEdges {
  const needed = Math.max(2, Math.ceil(MOST_PAGES * pages.length));
  function mostFrequent(texts: readonly (string | undefined)[]) {
    const counts = new Map<string, number>();
    for (const text of texts) {
      const shape = edgeShape(text ?? '');
      if (shape) counts.set(shape, (counts.get(shape) ?? 0) + 1);
    }
    const most = Math.max(...counts.values());
    return most >= needed ? ([...counts].find(([, count]) => count === most)?.[0] ?? null) : null;
  }
  return {
    header: mostFrequent(pages.map(lines => lines[0])),
    footer: mostFrequent(pages.map(lines => (lines.length > 1 ? lines.at(-1) : undefined))),
  };
}

/** The pages without their running headers and footers. */
export function stripRepeatedEdges(pages: readonly (readonly TextLine[])[]): TextLine[][] {
  const { header, footer } = repeatedEdges(pages.map(lines => lines.map(({ text }) => text)));
  return pages.map(lines => {
    const [first, last] = [lines[0], lines.at(-1)];
    const start = header && first && edgeShape(first.text) === header ? 1 : 0;
    const end = footer && last && lines.length > 1 && edgeShape(last.text) === footer ? -1 : undefined;
    return lines.slice(start, end);
  });
}

/** Each page after a line with its number, counted from 1. */
export const linesToText = (pages: readonly (readonly TextLine[])[]) =>
  `${pages
    .map((lines, index) => `--- Page ${index + 1} ---\n${lines.map(({ text }) => text).join('\n')}`)
    .join('\n\n')}\n`;

/** With the size and the weight of its first line. */
export type PlainParagraph = Pick<TextLine, 'text' | 'size' | 'bold'>;

/** The lines of a page, joined where the text goes on. */
export function linesToParagraphs(lines: readonly TextLine[]): PlainParagraph[] {
  const paragraphs: PlainParagraph[] = [];
  const words = new PartedWords(() => lines.map(({ text }) => [text]));
  for (const [index, line] of lines.entries()) {
    const [before, last] = [lines[index - 1], paragraphs.at(-1)];
    const goesOn =
      before &&
      Math.abs(before.size - line.size) < 0.5 &&
      before.bold === line.bold &&
      before.y - line.y < 1.6 * line.size;
    if (!last || !goesOn) paragraphs.push({ text: line.text, size: line.size, bold: line.bold });
    else last.text = words.join(last.text, line.text);
  }
  return paragraphs;
}
