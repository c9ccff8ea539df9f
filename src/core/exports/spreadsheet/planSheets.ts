import { coreLocale, LOCALES, t } from '../../i18n';
import type { DocxImage } from '../pages/exportPage';
import { decimalSignOf, ownDecimalSign } from '../pages/parseNumber';
import { alignTables } from './alignTables';
import { withRowsGoingOn } from './goingOn';
import { countHeadings, isAboveFigures, textOfRow } from './headingRows';
import { isHeading, type KnownTables, type PageBlock, pageBlocks, type SheetPage } from './pageBlocks';
import { blockCells, cellText, type SheetRow } from './pageCells';
import type { AnchoredImage } from './sheetDrawing';
import { type SheetEdges, splitRepeatedEdges } from './sheetEdges';
import type { SheetLine } from './sheetLines';
import { createSheetNames } from './sheetNames';
import { withPictures } from './withPictures';

export interface SpreadsheetOptions {
  sheetPerPage?: boolean;
  /** With a sheet before them that lists them. */
  sheetPerTable?: boolean;
  /** Without the rest of the text. */
  tablesOnly?: boolean;
  /** Pictures of the pages lie in the sheets. */
  images?: boolean;
  /** Charts that are drawn of paths are pictures too. */
  graphics?: boolean;
  /** What is behind a text is behind its cell. */
  fills?: boolean;
  /** For all files. */
  oneSheet?: boolean;
}

export interface WordPage extends SheetPage {
  images?: DocxImage[];
}

export interface WordDocument {
  /** The name of the file. */
  name: string;
  pages: readonly WordPage[];
}

export interface SheetPlan {
  name: string;
  rows: SheetRow[];
  images: AnchoredImage[];
  edges: SheetEdges;
}

interface ReadDocument {
  stem: string;
  prefix: string;
  edges: SheetEdges;
  pages: ReadPage[];
}

interface ReadPage {
  blocks: readonly PageBlock[];
  /** A row for each of their lines, with the columns of the tables that go on over pages. */
  rows: readonly SheetRow[][];
  images: DocxImage[];
}

/** What stands on which sheet. Without documents the pages are those of a nameless one. */
export function planSheets(documents: readonly WordDocument[], options: SpreadsheetOptions): SheetPlan[] {
  const { sheetPerPage, sheetPerTable, oneSheet, tablesOnly } = options;
  const many = documents.length > 1;
  const isTogether = many && !!oneSheet && !sheetPerTable && !sheetPerPage;
  const read = documents.map(document => readDocument(document, many, isTogether));
  const nameSheet = createSheetNames();
  const plans: SheetPlan[] = [];
  if (sheetPerTable) plans.push(...tableSheets(read, many, nameSheet));
  else if (sheetPerPage) {
    for (const document of read)
      for (const [index, page] of document.pages.entries())
        plans.push({
          ...document,
          ...joinPages([page], tablesOnly),
          name: nameSheet(`${document.prefix}${t('Page {n}', { n: index + 1 })}`),
        });
  } else if (isTogether) {
    const parts = read.map(({ stem, pages }) =>
      joinPages(pages, tablesOnly, [[{ text: stem || t('Document'), bold: true }]]),
    );
    plans.push({ edges: {}, name: nameSheet(t('Documents')), ...stack(parts) });
  } else {
    for (const document of read)
      plans.push({
        ...document,
        ...joinPages(document.pages, tablesOnly),
        name: nameSheet((many && document.stem) || t('Document')),
      });
  }
  if (!plans.length) plans.push({ name: t('Document'), rows: [], images: [], edges: {} });
  return plans.flatMap(plan => withinLimit(plan, nameSheet));
}

/** Those of the page may be single letters. */
const wordsOf = (blocks: readonly PageBlock[]) =>
  blocks.flatMap(({ lines }) => lines.flatMap(({ segments }) => segments.flatMap(({ text }) => text.split(' '))));

function readDocument(document: WordDocument, many: boolean, isTogether: boolean): ReadDocument {
  const all = document.pages.map(({ words }) => words);
  // A sheet has one header, which can't be that of several documents.
  const { edges, words } = isTogether ? { edges: {}, words: all } : splitRepeatedEdges(document.pages);
  const stem = document.name.replace(/\.pdf$/i, '');
  const pages = readPages(document.pages.map((page, index) => ({ ...page, words: words[index] ?? [] })));
  const columns = alignTables(
    pages.flatMap((blocks, page) =>
      blocks.flatMap(({ bands, goesOnFrom, lines: [first] }) =>
        bands && first && !goesOnFrom
          ? { page, columns: bands, heading: isHeading(first) ? textOf(first) : undefined }
          : [],
      ),
    ),
  );
  const texts = pages.map(wordsOf);
  const decimal = decimalSignOf(texts.flat());
  let inSheet: number[] | undefined;
  const columnsOf = ({ bands, goesOnFrom }: PageBlock) => {
    if (!goesOnFrom) inSheet = bands && columns.shift();
    return inSheet;
  };
  return {
    stem,
    prefix: many ? `${stem.slice(0, 18)} - ` : '',
    edges,
    pages: pages.map((blocks, index) => {
      const own = ownDecimalSign(texts[index] ?? []) ?? decimal;
      return {
        blocks,
        rows: blocks.map(block => blockCells(block, own, columnsOf(block))),
        images: document.pages[index]?.images ?? [],
      };
    }),
  };
}

/** The fullest page first: where only a total goes over to a page, its amounts don't tell how many columns there are. */
function readPages(pages: readonly SheetPage[]): (readonly PageBlock[])[] {
  const known: KnownTables = new Map();
  const read = new Map<SheetPage, readonly PageBlock[]>();
  for (const page of pages.toSorted((a, b) => b.words.length - a.words.length)) read.set(page, pageBlocks(page, known));
  const all: (readonly PageBlock[])[] = [];
  for (const page of pages) all.push(withRowsGoingOn(read.get(page) ?? [], all.at(-1) ?? []));
  return all;
}

const textOf = ({ segments }: SheetLine) => segments.map(({ text }) => text).join(' ');

type Content = Pick<SheetPlan, 'rows' | 'images'>;

/** With an empty row between them, but for a table that goes on. */
function joinPages(pages: readonly ReadPage[], tablesOnly?: boolean, heading: SheetRow[] = []): Content {
  const parts: Content[] = [];
  for (const [index, page] of pages.entries()) {
    const rest = restOfTable(page, pages[index - 1]);
    const part = tablesOnly ? onlyTables(rest ?? page) : withPictures(rest ?? page);
    const last = parts.at(-1);
    if (rest && last) append(last, part);
    else parts.push(part);
  }
  const joined = stack(parts);
  return heading.length
    ? { rows: [...heading, ...joined.rows], images: joined.images.map(moveDown(heading.length)) }
    : joined;
}

const onlyTables = ({ blocks, rows }: ReadPage) =>
  stack(rows.flatMap((rows, index) => (blocks[index]?.isTable ? { rows, images: [] } : [])));

/** Puts parts one below the other, with an empty row between them. Those without rows leave no room. */
function stack(parts: readonly Content[]): Content {
  const all: Content = { rows: [], images: [] };
  for (const { rows, images } of parts) {
    if (!rows.length) continue;
    if (all.rows.length) all.rows.push([]);
    append(all, { rows, images });
  }
  return all;
}

function append(all: Content, { rows, images }: Content) {
  all.images.push(...images.map(moveDown(all.rows.length)));
  for (const row of rows) all.rows.push(row);
}

/** A page without all that it repeats of the one before, down to the headings of the table that goes on. */
function restOfTable(page: ReadPage, before?: ReadPage): ReadPage | undefined {
  if (page.blocks[0]?.goesOnFrom) return page;
  const index = page.blocks.findIndex(({ isTable }) => isTable);
  const table = page.blocks[index];
  if (!table || !before?.blocks.at(-1)?.isTable) return undefined;
  const top = (rows: readonly SheetRow[][], last: number) => [
    ...rows.slice(0, last).flat(),
    ...(rows[last]?.slice(0, 1) ?? []),
  ];
  const repeated = top(page.rows, index).map(textOfRow);
  const known = top(before.rows, headedTable(before)).map(textOfRow);
  const [first] = table.lines;
  // Those of a group's columns stand in a second line.
  const headings = countHeadings(table, page.rows[index] ?? [], before.rows[headedTable(before)] ?? []);
  const isHeaded = first && (headings > 1 || isHeading(first) || isAboveFigures(page.rows[index] ?? []));
  const isAdded = first && TOTAL.test(textOfRow(before.rows.at(-1)?.at(-1) ?? []));
  if (!isHeaded || isAdded || repeated.join('\n') !== known.slice(-repeated.length).join('\n')) return undefined;
  const isKnown = ({ rect }: DocxImage) =>
    rect[1] > (table.lines[0]?.y ?? 0) && before.images.some(image => String(image.rect) === String(rect));
  return {
    blocks: [
      { ...table, lines: table.lines.slice(headings), places: table.places.slice(headings) },
      ...page.blocks.slice(index + 1),
    ],
    rows: [page.rows[index]?.slice(headings) ?? [], ...page.rows.slice(index + 1)],
    images: page.images.filter(image => !isKnown(image)),
  };
}

/** The last table of a page, or the one above whose headings it stands too: only the names of groups part them. */
function headedTable({ blocks }: ReadPage): number {
  const last = blocks.length - 1;
  const width = blocks[last]?.bands?.length;
  for (let index = last; index >= 0; index--) {
    const { isTable, lines, bands } = blocks[index] as PageBlock;
    if (isTable ? bands?.length !== width : lines.length > 1) break;
    if (isTable && lines[0] && isHeading(lines[0])) return index;
  }
  return last;
}

/** What ends a table, though another one with the same headings follows. */
const TOTAL = /^\s*(?:total|somme|summe|gesamt|suma)(?!\p{L})/iu;

const moveDown = (rows: number) => (image: AnchoredImage) => ({ ...image, row: image.row + rows });

/** A sheet for each table, after one that lists them. */
function tableSheets(
  documents: readonly ReadDocument[],
  many: boolean,
  nameSheet: (name: string) => string,
): SheetPlan[] {
  const list: SheetRow[] = [
    [t('Tableau'), ...(many ? [t('Document')] : []), t('Page'), t('Lignes'), t('Colonnes'), t('Première ligne')],
  ];
  const overview = nameSheet(coreLocale() === LOCALES.fr ? 'Présentation' : t('Présentation des tableaux'));
  const sheets: SheetPlan[] = [];
  for (const document of documents) {
    for (const { page, rows } of tablesOf(document.pages)) {
      const name = nameSheet(`${document.prefix}${t('Tableau {n}', { n: list.length })}`);
      const headings = Array.from(rows[0] ?? [], cellText).filter(text => text.trim());
      const size = [page + 1, rows.length, Math.max(...rows.map(({ length }) => length))].map(String);
      list.push([name, ...(many ? [document.stem] : []), ...size, headings.join(' | ')]);
      sheets.push({ ...document, name, rows, images: [] });
    }
  }
  if (!sheets.length) list.push([t('Aucun tableau trouvé')]);
  return [{ name: overview, rows: list, images: [], edges: documents[0]?.edges ?? {} }, ...sheets];
}

interface FoundTable {
  page: number;
  rows: SheetRow[];
  /** How many columns it has, if names stand above them. */
  headed: number | undefined;
}

/** One that goes on over pages is one table, and so is one that the names of groups part below its headings. */
function tablesOf(pages: readonly ReadPage[]): FoundTable[] {
  const tables: FoundTable[] = [];
  /** Since the last table; none where a longer text follows it. */
  let names: SheetRow[] | undefined;
  /** How many columns the first of them names, where the name of a group parts it from its table. */
  let headings = 0;
  for (const [page, read] of pages.entries()) {
    const rest = restOfTable(read, pages[page - 1]);
    const { blocks, rows } = rest ?? read;
    for (const [index, block] of blocks.entries()) {
      const own = rows[index] ?? [];
      const last = tables.at(-1);
      const [first, second] = block.lines;
      const isHeaded = !!first && isHeading(first);
      if (!block.isTable) {
        if (isHeaded && !second) [names, headings] = [own, first.segments.length];
        else names = second ? undefined : names?.concat(own);
        continue;
      }
      const columns = columnsIn(block);
      const above = names && headings === columns ? names : [];
      const isParted = !!names?.length || last?.page !== page;
      const isBelow = names && !headings && isParted && !isHeaded && !!last?.headed && last.headed === columns;
      if (last && (block.goesOnFrom || (rest && !index) || isBelow)) last.rows.push(...(names ?? []), ...own);
      else tables.push({ page, rows: [...above, ...own], headed: isHeaded || above.length ? columns : undefined });
      names = [];
      headings = 0;
    }
  }
  return tables;
}

const columnsIn = ({ bands, lines: [first] }: PageBlock) => bands?.length ?? first?.segments[0]?.cell?.columns;

/** Of a sheet. */
const MOST_ROWS = 1_048_576;

/** What a sheet can't hold goes on in another. */
function withinLimit(plan: SheetPlan, nameSheet: (name: string) => string): SheetPlan[] {
  if (plan.rows.length <= MOST_ROWS) return [plan];
  const isHere = ({ row }: AnchoredImage) => row < MOST_ROWS;
  const rest: SheetPlan = {
    ...plan,
    name: nameSheet(plan.name),
    rows: plan.rows.slice(MOST_ROWS),
    images: plan.images.filter(image => !isHere(image)).map(image => ({ ...image, row: image.row - MOST_ROWS })),
  };
  return [
    { ...plan, rows: plan.rows.slice(0, MOST_ROWS), images: plan.images.filter(isHere) },
    ...withinLimit(rest, nameSheet),
  ];
}
