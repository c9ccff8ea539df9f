import { edgeShape } from '../../text/lines/edgeShape';
import type { PdfWord } from '../pages/exportPage';
import { repeatedEdges } from '../pages/textLines';
import { isOverColumns } from '../structure/margins';
import { type MarginPart, numberedText } from '../structure/pageNumbers';
import { areNames } from '../structure/sentences';
import { hasFigures } from '../structure/tables/bands';
import { rowPitch } from '../structure/tables/findTablesInLines';
import { areAbove, pageBlocks, type SheetPage } from './pageBlocks';
import { groupLines, sizeOf } from './wordLines';
import { wordSegments } from './wordSegments';

/** What is printed above and below a sheet, in the codes of Excel. */
export interface SheetEdges {
  header?: string;
  footer?: string;
}

export interface WithoutEdges {
  edges: SheetEdges;
  /** The words of each page that are left. */
  words: PdfWord[][];
}

/**
 * Takes out the first and last lines that the pages repeat. One whose numbers no header could show, such as a balance,
 * stays where it is.
 */
export function splitRepeatedEdges(pages: readonly SheetPage[]): WithoutEdges {
  const lines = pages.map(({ words }) => groupLines(words));
  const texts = lines.map(lines =>
    lines.map(line =>
      wordSegments(line)
        .map(({ text }) => text)
        .join(' '),
    ),
  );
  const shapes = repeatedEdges(texts);
  const edges: SheetEdges = {};
  for (const [edge, at] of [
    ['footer', -1],
    ['header', 0],
  ] as const) {
    const fromEdge = (lines: PdfWord[][]) => (at === 0 ? lines.slice(0, 3) : lines.slice(-3).reverse());
    const isOfTable = (lines: PdfWord[][] = []) => isInTable(fromEdge(lines)) || (at === 0 && isNaming(lines));
    const found = texts.flatMap((texts, page) => {
      const text = texts.at(at);
      const isThere = text !== undefined && edgeShape(text) === shapes[edge] && (at === 0 || texts.length > 1);
      return isThere ? [{ page, text }] : [];
    });
    const inTables = found.filter(({ page }) => isOfTable(lines[page]));
    if (inTables.length * 2 >= found.length) continue;
    const areAlike = found.every(({ text }) => text === found[0]?.text);
    if (at === 0 && areAlike && found.slice(0, 2).some(({ page }) => beginsTable(pages[page], lines[page]?.[0])))
      continue;
    const { parts, fits } = numberedText(found, pages.length);
    const fitting = found.filter(fits);
    if (fitting.length * 2 <= found.length) continue;
    const code = edgeCode(parts);
    if (code.length > LONGEST) continue;
    edges[edge] = code;
    for (const { page } of fitting) lines[page]?.splice(at, 1);
  }
  return { edges, words: lines.map(lines => lines.flat()) };
}

/** The headings of a table may stand at the top of each page too: what follows is as near as the rows to each other. */
function isInTable([line, next, after]: readonly (readonly PdfWord[])[]) {
  const isRow = (words: readonly PdfWord[] = []) => wordSegments(words, 'all').length > 1;
  const [first = 0, second = 0, third = 0] = [line, next, after].map(words => words?.[0]?.y);
  return isRow(line) && isRow(next) && Math.abs(first - second) < 1.5 * Math.abs(second - third);
}

/** Whether a page begins with the names of columns, though a long text may begin above the rest of their first row. */
function isNaming(lines: readonly PdfWord[][]) {
  const [names, ...below] = lines.slice(0, NEAREST).flatMap(words => {
    const [first] = words;
    return first ? [{ y: first.y, size: sizeOf(first), segments: wordSegments(words, 'all') }] : [];
  });
  return !!names && isOverColumns(names, below);
}
const NEAREST = 6;

/** Whether the first line names columns of a table, or a group of them, or is the first one of such names. */
function beginsTable(page: SheetPage | undefined, first: readonly PdfWord[] = []) {
  const [block] = page ? pageBlocks(page) : [];
  const [line, next] = block?.lines ?? [];
  if (!block || !line || !next || !hasFigures(block.lines)) return false;
  const table = line.segments[0]?.cell?.table;
  if (table) return next.segments.some(({ cell }) => cell?.table === table);
  if (!block.bands || !first[0] || !line.words.includes(first[0])) return false;
  const lengthOf = (texts: readonly { text: string }[]) => texts.reduce((sum, { text }) => sum + countLetters(text), 0);
  const goesOn = areNames(line.segments) && lengthOf(line.segments) > lengthOf(first);
  return goesOn || areAbove(line, next, block.bands, rowPitch(block.lines.slice(1)));
}

const countLetters = (text: string) => text.replace(/\s/g, '').length;

/** Excel repairs a workbook that has more in one of them. */
const LONGEST = 255;
const FIELDS = { page: '&P', pages: '&N' } as const;

/** Centred. Without a space behind it, "&P-2" would be the number of the page before the last. */
const edgeCode = (parts: readonly MarginPart[]) =>
  `&C${parts.map(part => (typeof part === 'string' ? part.replaceAll('&', '&&') : FIELDS[part.field])).join('')}`.replace(
    /&P(?=[-+])/g,
    '&P ',
  );
