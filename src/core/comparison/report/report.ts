// What a report of a comparison holds, before it is written: lines that sum it up, then both versions side by side.
import type { Rgb } from '../../geometry/color';
import type { Matrix, Point, Rect, Size } from '../../geometry/geometry';

export type MarkStyle = 'zone' | 'underline' | 'strike' | 'box' | 'cloud';

export interface ReportMark {
  style: MarkStyle;
  color: Rgb;
  /** In pixels of its picture, from the upper left corner. */
  rect: Rect;
  /** Which way the feet of its letters point there, where that is not down. */
  feet?: Point;
}

/** In pixels. */
export interface PagePicture extends Size {
  jpeg: Uint8Array;
  /** From page space. */
  matrix: Matrix;
}

/** A text that names a file: where there is no room for all of it, the name is cut. */
export interface NamingText {
  textOf(name: string): string;
  name: string;
}

export interface ReportPane {
  caption: NamingText;
  /** The picture of a page; nothing where this version has no such page. */
  picture?: PagePicture | undefined;
  marks: readonly ReportMark[];
}

export interface ReportSheet {
  heading: string;
  panes: readonly [older: ReportPane, newer: ReportPane];
}

export interface ReportLine {
  text: string | NamingText;
  size: number;
  bold?: boolean;
  color?: Rgb;
  /** What the line explains is drawn before it. */
  sample?: Omit<ReportMark, 'rect'>;
  /** Room after it. */
  gap?: number;
  /** The rank of the sheet to which it leads. */
  sheet?: number | undefined;
}

export interface ComparisonReport {
  title: string;
  lines: readonly ReportLine[];
  sheets: readonly ReportSheet[];
}

export const BLACK: Rgb = [0, 0, 0];
export const QUIET: Rgb = [0.35, 0.35, 0.35];
