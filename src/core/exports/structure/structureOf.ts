import { heaviest } from '../../../shared/heaviest';
import type { DocxPage } from '../pages/exportPage';
import { type ColumnPart, columnParts, draftsOf, partOfObstacle } from './columnItems';
import type { ColumnEdges, ExportStructure, PageItem, ParagraphBlock, StructuredPage } from './exportStructure';
import { fillsColumn, isFilled, joinAcross } from './flowing';
import { takeLabels } from './graphicLabels';
import { markHeadings } from './headings';
import { settleHyphens } from './hyphens';
import { markLevels, markLists } from './lists';
import { splitMargins } from './margins';
import { notesOf, textsOf } from './noteNumbers';
import { takeNotes } from './notes';
import { areRuled, partsOf, withUsualEdges } from './pageParts';
import { isDraft } from './paragraphs';
import { placeMargins } from './places/marginLines';
import { bottomMargin, columnEdges, framesOf, type PageFrame } from './places/pageFrames';
import { areJustified, heightsOf, indentParts, spaceParts, takesNoLine, usualPitch } from './places/placeParts';
import { takeStamps } from './stamps';
import { withoutFrames } from './tables/drawnTable';
import { textLook } from './textLook';

/** What a document is made of, as its pages show it. Word, RTF and WordPerfect files are written from it. */
export function structureOf(read: readonly DocxPage[]): ExportStructure {
  const margins = splitMargins(
    takeStamps(
      read.map(page => withoutFrames(takeLabels(page))),
      true,
    ),
  );
  const { firstPage = 1 } = margins;
  const bodies = takeStamps(margins.pages, false);
  const parts = withUsualEdges(bodies.map(takeNotes).flatMap(({ page, lowest }) => partsOf(page, lowest)));
  const { size, pitch: found } = textLook(parts.flatMap(({ columns }) => columns.map(({ lines }) => lines)));
  const filled: ColumnPart[][][] = [];
  for (const { page, columns, isBelow } of parts) {
    const before = isBelow || columns.length > 1 ? undefined : filled.at(-1)?.at(-1);
    filled.push(columns.map(column => columnParts(column, page, found, before)));
  }
  const drafts = filled.flat(2).flatMap(draftsOf);
  const pitch = usualPitch(drafts) ?? found;

  const frames = framesOf(
    parts.map((part, index) => ({ part, columns: filled[index] ?? [] })),
    pitch,
  );
  const frameAt = (index: number) => frames[index] as PageFrame;
  parts.forEach(({ isBelow }, index) => {
    const columns = filled[index] ?? [];
    const above = isBelow ? spaceBetween(filled[index - 1] ?? [], columns, pitch) : frameAt(index).top;
    for (const column of columns) spaceParts(column, above, pitch);
  });

  markHeadings(drafts, size);
  markLists(drafts);
  markLevels(drafts);
  const isJustified = areJustified(drafts);
  const edges = parts.map((part, index) => columnEdges(part, frameAt(index)));
  filled.forEach((columns, index) => {
    for (const [at, column] of columns.entries()) indentParts(column, edges[index]?.[at] as ColumnEdges, isJustified);
  });
  const flowing = joinAcross(parts, filled, isJustified);
  const isFull = (index: number, column: readonly ColumnPart[] | undefined) =>
    fillsColumn(column, frameAt(index).bottom, pitch);
  const flowsOn = parts.map((part, index) => {
    const [before, columns] = [parts[index - 1], filled[index - 1]];
    if (!before || flowing.has(filled[index]?.[0])) return !!before;
    const areColumns = before.columns.length > 1 && before.columns.length === part.columns.length;
    return areColumns ? isFull(index - 1, columns?.at(-1)) : isFilled(before, columns, filled[index]);
  });
  const opensColumn = (index: number, at: number) =>
    at > 0 && !flowing.has(filled[index]?.[at]) && !isFull(index, filled[index]?.[at - 1]);
  // Columns may take a line more: text that flows through them fills them anyway.
  const isTight = parts.some(({ columns, lowest }, index) => {
    const flowsHere = flowsOn[index] && parts[index - 1]?.columns.length === 1;
    return columns.length === 1 && (flowsHere || lowest !== undefined);
  });
  const usual = heaviest(
    drafts.flatMap(({ block: { role, space = 0 } }) => (role ? [] : [[Math.round(2 * space) / 2, 1] as const])),
  );
  for (const [index, columns] of filled.entries()) {
    const first = columns[0]?.[0];
    // The room above it isn't seen at the top of a page. It is needed where the text moves.
    if (flowsOn[index] && !flowing.has(columns[0]) && isDraft(first) && !first.block.space && usual)
      first.block.space = usual;
  }
  const pages = parts.map(
    (part, index): StructuredPage => ({
      width: part.page.width,
      height: part.page.height,
      columns: edges[index] ?? [],
      top: frameAt(index).top,
      bottom: bottomMargin(frameAt(index).bottom, isTight),
      ...(areRuled(part) && { isRuled: true }),
      ...(part.isBelow && { isBelow: true }),
      ...(flowsOn[index] && { flowsOn: true }),
      items: withFloating(
        [
          ...part.footPictures.map((image): PageItem => ({ kind: 'image', image, place: { text: 'over' } })),
          ...itemsOf(
            part.stamps.map(stamp => ({ ...partOfObstacle(stamp, pitch), place: { text: 'over' } })),
            false,
          ),
        ],
        (filled[index] ?? []).flatMap((column, at) => itemsOf(column, opensColumn(index, at))),
      ),
    }),
  );
  settleHyphens([...pages.flatMap(({ items }) => items.flatMap(textsOf)), ...pages.flatMap(notesOf)], bodies);
  return {
    ...placeMargins(margins, ({ width, height }) =>
      frameAt(parts.findIndex(({ page }) => page.width === width && page.height === height)),
    ),
    firstPage,
    pitch,
    isKerned: areKerned(bodies),
    pages,
  };
}

/** Of the letters of a text: fewer pairs stand nearer to each other by chance. */
const FEWEST_KERNS = 0.002;

function areKerned(pages: readonly DocxPage[]) {
  let [kerns, letters] = [0, 0];
  for (const line of pages.flatMap(({ lines }) => lines)) {
    kerns += line.kerns ?? 0;
    letters += line.segments.reduce((sum, { text }) => sum + text.length, 0);
  }
  return kerns > FEWEST_KERNS * letters;
}

const lowestOf = (columns: readonly ColumnPart[][], pitch: number) =>
  Math.min(...columns.flat().map(part => heightsOf(part, pitch)[1]));

/**
 * Where columns begin below another part of the page. The room between the two belongs to the text above: that of their
 * own first texts, Word puts into the columns, and LibreOffice puts that of the first column above all of them.
 */
function spaceBetween(above: readonly ColumnPart[][], columns: readonly ColumnPart[][], pitch: number): number {
  const lowest = lowestOf(above, pitch);
  const last = above.length === 1 ? above[0]?.at(-1) : undefined;
  const tops = columns.flatMap(([first]) => (first && !takesNoLine(first) ? [heightsOf(first, pitch)[0]] : []));
  const room = lowest - Math.max(...tops);
  if (!isDraft(last) || tops.length < 2 || room < 0.5) return lowest;
  last.block.spaceBelow = room;
  return lowest - room;
}

/**
 * Adds what keeps its place on the page: it belongs to the paragraph in the middle, which stays on the page where in another font
 * the first or the last one leaves it.
 */
function withFloating(floating: readonly PageItem[], items: PageItem[]): PageItem[] {
  const count = items.reduce((sum, item) => sum + (item.kind === 'text' ? item.paragraphs.length : 0), 0);
  let before = Math.floor(count / 2);
  const at = items.findIndex(item => {
    if (item.kind !== 'text') return false;
    if (before < item.paragraphs.length) return true;
    before -= item.paragraphs.length;
    return false;
  });
  const text = items[at];
  if (!floating.length || text?.kind !== 'text') return [...floating, ...items];
  const [above, below] = [text.paragraphs.slice(0, before), text.paragraphs.slice(before)];
  return [
    ...items.slice(0, at),
    ...(above.length ? [{ kind: 'text' as const, paragraphs: above }] : []),
    ...floating,
    { kind: 'text', paragraphs: below },
    ...items.slice(at + 1),
  ];
}

function itemsOf(column: readonly ColumnPart[], opensColumn: boolean): PageItem[] {
  const items: PageItem[] = [];
  const addText = (paragraph: ParagraphBlock) => {
    const last = items.at(-1);
    if (last?.kind === 'text') last.paragraphs.push(paragraph);
    else items.push({ kind: 'text', paragraphs: [paragraph] });
  };
  const [first] = column;
  if (opensColumn && first) {
    if (isDraft(first)) first.block.columnBreak = true;
    else addText({ runs: [], size: 2, bold: false, columnBreak: true });
  }
  for (const part of column) {
    if (isDraft(part)) addText(part.block);
    else if (part.kind === 'box') {
      const { box, drafts, place } = part;
      items.push({ kind: 'box', box: { ...box, paragraphs: drafts.map(({ block }) => block) }, place });
    } else if (part.kind === 'table') items.push({ kind: 'table', table: part.table });
    else items.push({ kind: 'image', image: part.image, place: part.place });
  }
  return items;
}
