import { isDict, isString } from '../../content/operands';
import type { PDFDocument } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { decodeNameText, decodeTextString } from '../../pdf/textString';
import { pageBreak } from '../../search/acrossPages';
import { cutWords } from '../../search/cutWords';
import { cellsAsSeen } from '../../search/linesAsSeen';
import { linesAsItems } from '../../search/pageItems';
import { type PageTextItem, prepare } from '../../search/prepare';
import { withoutMargins } from '../../search/withoutMargins';
import type { PageText } from '../../text/pageText';
import { linesOfText } from '../../text/plainText';
import { salvageWholeText } from '../../text/readPageText';
import { titlesApart } from './lettersApart';
import { isUnread } from './unreadPages';

/** Copied text may keep a hyphen from where its line ended. */
const HYPHENED = /\p{L}+[-‐]\p{Ll}+/gu;

/** Before a footer, or behind a header, in lines. */
const AT_EDGE = 4;

interface PageSaid {
  /** As people see them. */
  lines: string;
  /** All words: one that is broken at the end of a line, cell or page is one, also where a hyphen has stayed in it. */
  text: string;
  /** The page may say more than we can read. */
  isUnread: boolean;
}

export function textsOfPages(doc: PDFDocument): PageSaid[] {
  const pages = doc.getPages().map(page => {
    const text = salvageWholeText(page);
    const lines = linesOfText(text).join('\n');
    return { lines, items: linesAsItems(text), spoken: spokenTexts(text), isUnread: isUnread(page, text, lines) };
  });
  return pages.map(({ lines, items, spoken, isUnread }, index) => ({
    lines,
    text: [
      lines.replace(/(\p{L})-\n(?=\p{Ll})/gu, '$1'),
      ...(`${lines}\n${withoutNumbers(items)}`.match(HYPHENED) ?? []).map(word => word.replace(/[-‐]/, '')),
      ...titlesApart(lines),
      ...overBreak(lines, pages[index + 1]?.lines),
      inNarrowCells(items, pages[index + 1]?.items),
      spoken,
    ].join('\n'),
    isUnread,
  }));
}

/** A word may go on behind the number of the next line. */
const withoutNumbers = (items: readonly PageTextItem[]) => prepare(withoutMargins(items)).display;

/** The words that cells break without a hyphen, also where the page ends. */
const inNarrowCells = (items: readonly PageTextItem[], next: readonly PageTextItem[] = []) =>
  [cutWords([...items, ...cellsAsSeen(items)]), pageBreak(items, next).items.filter(isBesideCut)]
    .map(items => prepare(items).display)
    .join('\n');

const isBesideCut = ({ isCut }: PageTextItem, at: number, items: readonly PageTextItem[]) =>
  isCut || items[at - 1]?.isCut;

/** The words that begin at the end of a page and may go on at the top of the next, below its header. */
function overBreak(lines: string, next = ''): string[] {
  const begun = lines
    .split('\n')
    .slice(-AT_EDGE)
    .flatMap(line => /\p{L}+(?=[-‐\u00ad]\s*$)/u.exec(line)?.[0] ?? []);
  const ends = next
    .split('\n')
    .slice(0, AT_EDGE)
    .flatMap(line => /^\s*(\p{Ll}+)/u.exec(line)?.[1] ?? []);
  return begun.flatMap(start => ends.map(end => start + end));
}

/**
 * What the content of a page says besides showing it: in marks, for those who copy the page or have it read aloud, and in
 * remarks of the program that has written it.
 */
function spokenTexts({ streams }: PageText) {
  const texts: string[] = [];
  for (const { data, ops } of streams.values()) {
    for (const { op, args } of ops)
      if ((op === 'BDC' || op === 'DP') && isDict(args[1]))
        for (const value of args[1].v.values()) if (isString(value)) texts.push(decodeTextString(value.v));
    for (const [index, { end }] of [{ end: 0 }, ...ops].entries()) {
      const between = data.subarray(end, ops[index]?.start);
      if (between.includes(PERCENT)) texts.push(decodeNameText(latin1(between)));
    }
  }
  return texts.join('\n');
}

/** Begins a remark. */
const PERCENT = 0x25;
