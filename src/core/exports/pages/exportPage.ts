// A page as it is read for an export: upright, in points from the lower left corner of what is seen of it.
import type { Matrix, Rect } from '../../geometry/geometry';
import type { CellPlace } from '../../tables/cellPlace';
import type { DrawnTable } from '../../tables/findDrawnTables';

/** A line of a page, for exports that keep the text alone. A page is a list of them from its top down. */
export interface TextLine {
  text: string;
  /** Its baseline. */
  y: number;
  size: number;
  bold: boolean;
}

/** "RRGGBB" */
export type HexColor = string;

/** Structure elements are the same where this is: pages are read by several workers, which share no objects. */
export type ElementId = string;

export interface DocxPage {
  width: number;
  height: number;
  /** From the top down. */
  lines: DocxLine[];
  /** Lines that keep their place on the page, whatever becomes of its text. */
  stamps?: DocxLine[];
  images: DocxImage[];
  links: WebLink[];
  shades: ShadeRect[];
  rules: RuleLine[];
  boxes: BoxRect[];
  /** Long upright lines, as between two columns; absent without any. */
  uprights?: Rect[];
  /** Drawings of paths, which are among the images too; only where they were asked for. */
  graphics?: Rect[];
  /** Where lines are drawn around cells; absent without any, and where the tables are tagged. */
  drawnTables?: DrawnTable[];
  /** The same where the tables are tagged: they only tell which lines are seen. */
  grids?: DrawnTable[];
  /** What the user calls a table: a table it becomes. With `words`, also where a scan has lines around one. */
  tables?: Rect[];
  /** The lower left corner in the page's own space; only where it was asked for. */
  origin?: readonly [x: number, y: number];
  /** From the page's own space to this one, for what was marked on it: pages are turned upright. With `origin`. */
  matrix?: Matrix;
  /** Only where they were asked for. */
  words?: PdfWord[];
}

/** Words of one look with a single space between them, for sheets and tables. */
export interface PdfWord {
  text: string;
  x: number;
  /** Its baseline. */
  y: number;
  /** How much higher it is seen. */
  rise?: number;
  width: number;
  /** The text size. */
  height: number;
  /** Absent for black. */
  color?: HexColor;
  bold?: boolean;
  /** An address of the web or of mail. */
  link?: string;
  /** What is behind it. */
  fill?: HexColor;
  /** It may begin another cell, though the one before is near. */
  startsCell?: boolean;
  /** Between drawn lines. */
  cell?: CellPlace;
  /** Recognised on a picture. */
  isRead?: true;
}

export interface DocxLine {
  /** The baseline. */
  y: number;
  /** Of most of its letters. */
  size: number;
  bold: boolean;
  /** Absent for black. */
  color?: HexColor;
  /** As Windows names it. */
  font?: string;
  italic?: true;
  spacing?: number;
  /** How many letters stand nearer to the one before than it is wide; absent for none. */
  kerns?: number;
  /** From the left; never empty. */
  segments: DocxSegment[];
  tag?: LineTag;
}

/** A stretch of a line without a large gap. */
export interface DocxSegment {
  text: string;
  x: number;
  width: number;
  /** Its own baseline: that of a line in the next column may lie a little higher. */
  y?: number;
  /** Where its text has another size than most of the line, as beside a heading in the next column. */
  size?: number;
  /** Where its text goes on after a first sign that stands apart: the number or bullet of an item. */
  labelled?: number;
  /** Absent where only the engine could read the page. */
  pieces?: TextPiece[];
  cell?: CellPlace;
  /** Its own, where the line has several stretches: they may be of several columns. */
  tag?: LineTag;
}

/** What stands in one look. */
export interface TextPiece {
  text: string;
  /** Absent for black. */
  color?: HexColor;
  bold?: true;
  italic?: true;
  /** Of a footnote's mark, of "m²" or of "H₂O". */
  script?: 'super' | 'sub';
  font: string;
  /** The text size. */
  size?: number;
  /** How far its letters stand apart, in points; absent for usual text. */
  spacing?: number;
}

export type HeadingRole = 'h1' | 'h2' | 'h3' | 'h4' | 'h5' | 'h6';

export interface LineTag {
  /** "li" has a bullet, and "ol" a number. */
  role: HeadingRole | 'li' | 'ol';
  /** Lines of one item, or of one heading, share it. */
  element: ElementId;
  /** Of an item. It may go on over pages. */
  list?: ElementId;
  /** The number or bullet of an item as it is printed, where its text is without it; empty in the lines below that one. */
  label?: string;
}

export interface DocxImage {
  rect: Rect;
  /** PNG, or JPEG for a whole page. */
  file: Uint8Array;
  /** What is written in it and nowhere else, such as the labels of a chart. */
  text?: string;
}

export interface WebLink {
  rect: Rect;
  url: string;
}

export interface ShadeRect {
  rect: Rect;
  color: HexColor;
}

/** A thin horizontal line. */
export interface RuleLine {
  y: number;
  x1: number;
  x2: number;
  color: HexColor;
}

/** A frame. */
export type BoxRect = ShadeRect;
