// What Word, RTF and WordPerfect files are written from: the pages of a document as paragraphs, tables and pictures.
import type { Rect } from '../../geometry/geometry';
import type { DocxImage, ElementId, HexColor, LineTag } from '../pages/exportPage';
import type { MarginPart } from './pageNumbers';

export interface ExportStructure {
  /** What all pages repeat at their top and bottom: it is not among their items. */
  header: MarginLine[];
  footer: MarginLine[];
  /** The number of the first page: an extract may begin with page 12. */
  firstPage: number;
  /** From one baseline of a text to the next, in text sizes. */
  pitch: number;
  pages: StructuredPage[];
}

export interface MarginLine {
  /** "page" stands for the number of the page, and "pages" for how many there are. */
  parts: MarginPart[];
  size: number;
  /** Where it has no tabs: the first leads to the middle of the line, and the second to its end. */
  align?: 'center' | 'right';
  color?: HexColor;
}

/** A page, or a part of one that has columns of its own. */
export interface StructuredPage {
  /** In points. */
  width: number;
  height: number;
  /** From 1 to 3. */
  columns: number;
  /** The room between columns, in points. */
  gap?: number;
  /** The part stands below the one before it, on the same sheet of paper. */
  isBelow?: true;
  /** The first words end a paragraph of the page before, where they are: no break stands between the two. */
  flowsOn?: true;
  /** Around what stands on the whole page besides header and footer; null when that is nothing. */
  area: Rect | null;
  /** In reading order. */
  items: PageItem[];
}

export type PageItem =
  | { kind: 'text'; paragraphs: ParagraphBlock[] }
  | { kind: 'table'; table: TableItem }
  | { kind: 'image'; image: DocxImage };

/** Text in one look. */
export interface StyledRun {
  text: string;
  font?: string;
  bold?: boolean;
  italic?: boolean;
  script?: 'super' | 'sub';
  /** Where it is known; else that of what it stands in. */
  size?: number;
  /** Absent for black. */
  color?: HexColor;
  /** The web address to which it leads. */
  link?: string;
}

/** Absent for text that begins at the left. */
export type Alignment = 'center' | 'right' | 'justify';

export interface ParagraphBlock {
  /** None where a column begins with a table or a picture: then it only breaks the column. */
  runs: StyledRun[];
  size: number;
  bold: boolean;
  role?: LineTag['role'];
  /** Of an "ol": its items are counted together, on later pages too. */
  list?: ElementId;
  /** Of an item: from 1 in a list that stands in another one. */
  level?: number;
  /** The number of an "ol" where its list does not begin with 1. */
  start?: number;
  align?: Alignment;
  /** Of a table of contents: its last number stands at the right, after a tab that is a row of dots. */
  leader?: true;
  /** The room above it, in points. */
  space?: number;
  /** The room below it, where a table follows. */
  spaceBelow?: number;
  shade?: HexColor;
  /** The colour of a frame around it, or else of lines above and below. */
  box?: HexColor;
  ruleAbove?: HexColor;
  ruleBelow?: HexColor;
  /** The paragraph opens a column after the first. */
  columnBreak?: boolean;
}

export interface TableItem {
  columns: number;
  /** How much of the text's width each column has, from 0 to 1; absent where they share it alike. */
  shares?: number[];
  /** Whether lines are seen around its cells. */
  bordered: boolean;
  rows: TableRow[];
}

export interface TableRow {
  /** Repeated at the top of each page. */
  header: boolean;
  /** At least, in points. */
  height?: number;
  cells: TableCell[];
}

export interface TableCell {
  runs: StyledRun[];
  size: number;
  bold: boolean;
  /** How many columns it covers. */
  span: number;
  /** Where it covers several rows: the first of them has its text. */
  down?: 'starts' | 'goesOn';
  align?: Alignment;
  shade?: HexColor;
}
