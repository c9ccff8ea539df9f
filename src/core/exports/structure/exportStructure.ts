// What Word, RTF and WordPerfect files are written from: the pages of a document as paragraphs, tables and pictures.

import type { Rect } from '../../geometry/geometry';
import type { DocxImage, ElementId, HexColor, LineTag } from '../pages/exportPage';
import type { ItemCount } from './itemNumbers';
import type { MarginPart } from './pageNumbers';

export interface ExportStructure {
  /** What most pages repeat at their top and bottom: it is not among their items. */
  header: MarginLine[];
  footer: MarginLine[];
  /** Such as a logo: each stands where it does on the first page that has it. */
  headerPictures: { image: DocxImage; pageHeight: number }[];
  /** From the edge of the paper to the first line of the header and to the last one of the footer, in points. */
  headerTop: number;
  footerBottom: number;
  /** The first page has neither header nor footer, as a title page. */
  hasTitlePage?: boolean;
  /** The number of the first page: an extract may begin with page 12. */
  firstPage: number;
  /** From one baseline of a text to the next, in text sizes. */
  pitch: number;
  /** Pairs of letters such as "Te" stand nearer to each other: without it, lines would be longer. */
  isKerned: boolean;
  pages: StructuredPage[];
}

/** The first and the last of the pages, from 0. */
export type PageRange = readonly [from: number, to: number];

/** Of its tabs, the first leads to the middle of the line, and the second to its end. */
export interface MarginLine extends TextPlace {
  /** Where it stands, if other documents follow or come before: those have headers and footers of their own. Absent for all pages. */
  on?: PageRange;
  /** "page" stands for the number of the page, and "pages" for how many there are. */
  parts: MarginPart[];
  size: number;
  font?: string;
  color?: HexColor;
  bold?: true;
  italic?: true;
  spacing?: number;
  /** The room above it, in points. */
  space?: number;
}

/** A page, or a part of one that has columns of its own. */
export interface StructuredPage {
  /** In points. */
  width: number;
  height: number;
  /** From the left; the outer edges are those of the text on all pages of this size. */
  columns: readonly ColumnEdges[];
  /** A line is drawn between its columns. */
  isRuled?: true;
  /** The part stands below the one before it, on the same sheet of paper. */
  isBelow?: true;
  /** The first words end a paragraph of the page before, where they are: no break stands between the two. */
  flowsOn?: true;
  /** Where text begins and ends between header and footer, on all pages of this size. */
  top: number;
  bottom: number;
  /** In reading order. */
  items: PageItem[];
}

/** Where the text of a column begins and ends, in points from the left edge of the page. */
export interface ColumnEdges {
  left: number;
  right: number;
}

export type PageItem =
  | { kind: 'text'; paragraphs: ParagraphBlock[] }
  | { kind: 'table'; table: TableItem }
  | { kind: 'image'; image: DocxImage; place: ImagePlace }
  | { kind: 'box'; box: TextBox; place: ImagePlace };

/** A framed text that stands beside another one. */
export interface TextBox {
  rect: Rect;
  /** From its edges to its text, in points. */
  padding: number;
  shade?: HexColor;
  border?: HexColor;
  paragraphs: ParagraphBlock[];
}

/** In a line of its own, which begins at the left. */
export interface ImagePlace {
  align?: 'center' | 'right';
  indent?: number;
  /** The room above it, in points. */
  space?: number;
  /** The room below it, where what follows has none above. */
  spaceBelow?: number;
  /** Where text or a larger picture stands beside it, or text over it, it takes no line. Text may also flow around it. */
  text?: 'beside' | 'over' | 'around' | undefined;
  /** How far text that flows around it stays away, in points. */
  gap?: number;
  /**
   * How much lower it begins than the text or picture that follows, in points: it moves with that. Absent for one that keeps
   * its place on the page.
   */
  below?: number;
}

/** Text in one look. */
export interface StyledRun {
  text: string;
  font?: string;
  bold?: boolean;
  italic?: boolean;
  script?: 'super' | 'sub';
  /** Where it is known; else that of what it stands in. */
  size?: number;
  /** How far its letters stand apart, in points. */
  spacing?: number;
  /** Absent for black. */
  color?: HexColor;
  /** The web address to which it leads. */
  link?: string;
  /** The text is its sign. */
  note?: Note;
}

/** A footnote. */
export interface Note {
  /** The sign that leads to it: "1" or "*". */
  mark: string;
  runs: StyledRun[];
  size: number;
}

/** Absent for text that begins at the left. */
export type Alignment = 'center' | 'right' | 'justify';

/** Where the lines of a text stand in their column or cell, in points. */
export interface TextPlace {
  align?: Alignment;
  /** From the left edge; less than nothing where they stand out. */
  indent?: number;
  /** From the right edge. */
  indentRight?: number;
  /** How much further to the right the first line begins; less than nothing for one with the sign of an item. */
  firstLine?: number;
  /** From one baseline to the next in text sizes, where that isn't what the document has. */
  pitch?: number;
}

export interface ParagraphBlock extends TextPlace {
  /** None where a column begins with a table or a picture: then it only breaks the column. */
  runs: StyledRun[];
  size: number;
  bold: boolean;
  role?: LineTag['role'];
  /** Of an "ol": its items are counted together, on later pages too, by one from each to the next. */
  list?: ElementId;
  /** The number of an "ol" as it is printed. */
  label?: string;
  /** What that counts, if anything. */
  count?: ItemCount;
  /** Of an item: from 1 in a list that stands in another one. */
  level?: number;
  /** The places of its tabs, from the left edge: what follows one begins there, or ends there. */
  tabs?: { at: number; ends?: true }[];
  /** Of a table of contents: its last number stands at the right, after a tab that is a row of dots. */
  leader?: true;
  /** The room above it, in points. */
  space?: number;
  /** The room below it, where what follows has none above. */
  spaceBelow?: number;
  shade?: HexColor;
  /** From the text to the lines around it, or to the edges of its shade, in points. Paragraphs with the same one share them. */
  padding?: { left?: number; right?: number; top?: number; bottom?: number };
  /** The colour of a frame around it, or else of lines above and below. */
  box?: HexColor;
  ruleAbove?: HexColor;
  ruleBelow?: HexColor;
  /** The paragraph opens a column after the first. */
  columnBreak?: boolean;
}

export interface TableItem {
  columns: number;
  /** Of each column, in points. */
  widths: number[];
  /** From the left edge of the text, in points. */
  indent?: number;
  /** Between the sides of a cell and its text. */
  padding: number;
  /** The room above it, where no text stands there that could have it below. */
  space?: number;
  /** The lines that are seen: around all cells, or between the rows only. */
  borders?: 'all' | 'rows';
  rows: TableRow[];
}

export interface TableRow {
  /** Repeated at the top of each page. */
  header: boolean;
  /** At least, in points. */
  height?: number;
  cells: TableCell[];
}

export const ALL_SIDES = ['top', 'left', 'bottom', 'right'] as const;
export type CellSide = (typeof ALL_SIDES)[number];

export interface TableCell extends TextPlace {
  runs: StyledRun[];
  size: number;
  /** How many columns it covers. */
  span: number;
  /** Where it covers several rows: the first of them has its text. */
  down?: 'starts' | 'goesOn';
  /** The sides on which no line is seen but that of its neighbour. */
  open?: readonly CellSide[];
  /** The room above its text; absent where the text stands in the middle. */
  space?: number;
  shade?: HexColor;
}
