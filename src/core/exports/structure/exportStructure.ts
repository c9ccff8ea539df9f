// What Word, RTF and WordPerfect files are written from: the pages of a document as paragraphs, tables and pictures.

import type { Rect } from '../../document/geometry';
import type { DocxImage, ElementId, HexColor, LineTag } from '../pages/exportPage';
import type { MarginPart } from './pageNumbers';

export interface ExportStructure {
  /** What all pages repeat at their top and bottom: it is not among their items. */
  header: MarginLine[];
  footer: MarginLine[];
  /** Its number: an extract may begin with page 12. */
  firstPage: number;
  pages: StructuredPage[];
}

export interface MarginLine {
  /** "page" stands for the number of the page, and "pages" for how many there are. */
  parts: MarginPart[];
  size: number;
}

export interface StructuredPage {
  /** In points. */
  width: number;
  height: number;
  /** From 1 to 3. */
  columns: number;
  /** Around what stands on it besides header and footer; null when that is nothing. */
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
  /** Absent for black. */
  color?: HexColor;
}

export interface ParagraphBlock {
  runs: StyledRun[];
  size: number;
  bold: boolean;
  role?: LineTag['role'];
  /** Of an "ol": its items are counted together, on later pages too. */
  list?: ElementId;
  shade?: HexColor;
  /** The colour of a frame around it, or else of lines above and below. */
  box?: HexColor;
  ruleAbove?: HexColor;
  ruleBelow?: HexColor;
  /** It opens a column after the first. */
  columnBreak?: boolean;
  link?: string;
}

export interface TableItem {
  columns: number;
  /** How much of the width each column has, from 0 to 1; absent where they share it alike. */
  shares?: number[];
  rows: TableRow[];
}

export interface TableRow {
  /** Repeated at the top of each page. */
  header: boolean;
  cells: TableCell[];
}

export interface TableCell {
  runs: StyledRun[];
  size: number;
  bold: boolean;
  /** How many columns it covers. */
  span: number;
  shade?: HexColor;
}
