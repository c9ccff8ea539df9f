import { countOnward, itemsIn, type ListKind } from '../../../core/advancedEditor/textRules/listOnward';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { dot } from '../../../core/geometry/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { remapRanges } from '../../../core/textStyle/textSpans';
import { unlessEmpty } from '../../../shared/compact';
import { editOf, makeEdit } from '../../pdf/editing/pageEditing';
import type { AppWindow } from '../../window/appWindow';
import { paragraphsOf, type readParagraphs } from './readParagraphs';

export const textNow = (page: PageRef, block: TextBlock) => editOf(page, block)?.text ?? block.flowText;

export interface ParagraphEdit {
  pageId: string;
  block: TextBlock;
  edit: TextEdit;
}

/** What follows from a text that has got more items of a list, or fewer. */
export interface CountedOn {
  edits: readonly ParagraphEdit[];
  /** The mark from which on the list keeps its numbers. */
  keptFrom?: string | undefined;
  /** The one that comes next, where the list may go on. */
  next?: string | undefined;
  /** The list may go on on this page: its paragraphs aren't known yet. */
  unread?: PageRef | undefined;
}

/** How far the first line of a text stands up the page, as it is read. */
function heightOf({ lines: [first], angle }: TextBlock) {
  const turn = (angle * Math.PI) / 180;
  return dot(first?.origin ?? [0, 0], [-Math.sin(turn), Math.cos(turn)]);
}

/** As the page has printed the first of these marks, else the beginning of the text. */
function lookOf({ flowText, lines, spans, angle, fontSize, bold }: TextBlock, kind: ListKind) {
  const [{ start, end } = { start: 0, end: 0 }] = itemsIn(flowText, kind);
  const mark = flowText.slice(start, end) + (end && kind.sign);
  const line = lines.find(({ text }) => text.trimStart().startsWith(mark)) ?? lines[0];
  const span = spans.find(span => span.start <= start && span.end > start);
  const turn = (angle * Math.PI) / 180;
  return {
    left: dot(line?.origin ?? [0, 0], [Math.cos(turn), Math.sin(turn)]),
    size: span?.size ?? fontSize,
    bold: span?.bold ?? bold,
  };
}

/** The paragraphs that go on counting after one whose text will be `after`, on its page and on those that follow. */
export function countedOn(
  pages: Pages,
  read: ReturnType<typeof readParagraphs.load>,
  { pageId, block, after }: { pageId: string; block: TextBlock; after: string },
): CountedOn | undefined {
  const own = pages.findIndex(({ id }) => id === pageId);
  const known = (page: PageRef | undefined) => page && paragraphsOf(read, page);
  const first = pages.findLastIndex((page, index) => index < own && !known(page)) + 1;
  const unread = pages.findIndex((page, index) => index > own && !known(page));
  const texts = pages.slice(first, unread < 0 ? undefined : unread).flatMap((page, index) =>
    (known(page) ?? []).map(block => ({
      page: first + index,
      block,
      text: textNow(page, block),
      lookOf: (kind: ListKind) => lookOf(block, kind),
    })),
  );
  const at = texts.findIndex(text => text.page === own && text.block.key === block.key);
  const text = texts[at];
  if (!text) return undefined;
  const isInRow = texts.some(
    ({ page, block: other }) => page === own && other !== text.block && Math.abs(heightOf(other) - heightOf(block)) < 1,
  );
  const below = texts.slice(at + 1);
  const counted = countOnward({ ...text, isInRow }, after, block.flowText, texts.slice(0, at), below);
  if (!counted) return undefined;
  const { open } = counted;
  return {
    keptFrom: counted.keptFrom,
    next: open?.next,
    unread: open && unread <= open.upTo ? pages[unread] : undefined,
    edits: [...counted.texts].map(([index, text]) => {
      const { page: number, block: other, text: before } = below[index] as (typeof below)[number];
      const page = pages[number] as PageRef;
      const edit = editOf(page, other);
      const charStyles = unlessEmpty(remapRanges(before, text, edit?.charStyles ?? []));
      return { pageId: page.id, block: other, edit: makeEdit(other, edit, { text, charStyles, pushes: true }) };
    }),
  };
}

/** What the advanced editor does with the lists of a text that is being typed. */
export interface CountingLists {
  /** What of a text tells how many items it has. */
  marksAlone(text: string): string;
  countedOn: typeof countedOn;
  /** Once the document has taken over a text, and what of its list was known. */
  goOn(app: AppWindow, pages: Pages, changed: ParagraphEdit, counted: CountedOn): void;
}
