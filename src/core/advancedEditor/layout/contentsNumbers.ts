// The numbers in a printed table of contents, which follow their headings to other pages.
import { groupBy } from '../../../shared/groupBy';
import type { TextBlock } from '../../text/lines/textBlocks';
import type { NumberedPage } from './pageNumbers';

/** A number after the dots of a line, such as « Article 3 – Durée ........ 12 ». */
export interface ContentsNumber {
  /** The index of the page that it is printed on. */
  page: number;
  block: TextBlock;
  /** In the text of the block. */
  start: number;
  end: number;
  value: number;
  /** The index of the page that it names, and the heading there. */
  target: number;
  heading: TextBlock;
  title: string;
}

const LINE = /(.*?)(?:\.{4,}|…{2,}|(?:\.\s){4,})[.…\s]*(\d{1,4})(?!\d)/g;
const LEAST_LINES = 3;
const SAME_LINE = 2;

/** To compare a heading with what names it. */
export const plain = (text: string) => text.replace(/\s+/g, ' ').trim();

type Line = Omit<ContentsNumber, 'target' | 'heading'>;

function linesOn({ blocks, textOf }: NumberedPage, page: number): Line[] {
  const lines = blocks.flatMap(block =>
    Array.from(textOf(block).matchAll(LINE), ({ index, 0: line, 1: title = '', 2: number = '' }) => {
      const end = index + line.length;
      return { page, block, start: end - number.length, end, value: Number(number), title: plain(title) };
    }),
  );
  // Programs that make a link of the line may part it from its dots.
  const besideOf = ({ key, bbox: [left, bottom] }: TextBlock) =>
    blocks.filter(
      other => other.key !== key && other.bbox[0] < left + 1 && Math.abs(other.bbox[1] - bottom) < SAME_LINE,
    );
  return lines.map(line => ({ ...line, title: line.title || plain(besideOf(line.block).map(textOf).join(' ')) }));
}

export const hasContents = (page: NumberedPage | undefined) => !!page && linesOn(page, 0).length >= LEAST_LINES;

/** Those of which it is certain what they name: they count the pages alike, and their headings stand there. */
export function contentsNumbers(pages: readonly (NumberedPage | undefined)[]): ContentsNumber[] {
  const headings = pages.map(
    page => new Map(page?.blocks.map(block => [plain(page.textOf(block)), block] as const).reverse()),
  );
  const found = pages.flatMap((page, at) => {
    const lines = page ? linesOn(page, at) : [];
    return lines.length < LEAST_LINES ? [] : lines;
  });
  const named = found.flatMap(line =>
    headings.flatMap((texts, target) => {
      const heading = target === line.page || !line.title ? undefined : texts.get(line.title);
      return heading ? { ...line, target, heading, before: target + 1 - line.value } : [];
    }),
  );
  // Each of several reports in one file has its own.
  return [...groupBy(named, ({ page }) => page).values()].flatMap(lines => {
    const [usual] = [...groupBy(lines, ({ before }) => before)].sort(([, one], [, other]) => other.length - one.length);
    const isSure = named.filter(({ before }) => before === usual?.[0]).length >= LEAST_LINES;
    return isSure ? (usual?.[1].map(({ before: _, ...number }) => number) ?? []) : [];
  });
}
