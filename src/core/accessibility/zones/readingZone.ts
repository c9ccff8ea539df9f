import type { Rect } from '../../geometry/geometry';

/** What the content of a zone is to a reader, in the order of the menus. */
// biome-ignore format: a list
export const ZONE_TYPES = [
  'P', 'H1', 'H2', 'H3', 'H4', 'H5', 'H6', 'Figure', 'FigureCaption', 'Formula', 'Table', 'L', 'Artifact',
] as const;
export type ZoneType = (typeof ZONE_TYPES)[number];

/** A part of a page that is read in its turn. The zones of a page stand in the order of reading. */
export interface ReadingZone {
  /** The structure elements made of the zone bear it. */
  id: string;
  /** In page space, as are the parts. */
  rect: Rect;
  type: ZoneType;
  /** Further rectangles. A table has none. */
  parts?: readonly Rect[];
  /** A table always has one. Another zone may keep it, in case that it becomes a table again. */
  table?: TableGrid;
  /** What a figure or a formula shows. */
  alt?: string;
}

export interface TableGrid {
  /** From 1 to 200. */
  rows: number;
  /** From 1 to 100. */
  cols: number;
  /** Each square of the table has one cell. The squares know them by their places in this list. */
  cells: readonly TableCell[];
  /** The inner limits, as shares of the width from the left; equal columns without. */
  colEdges?: readonly number[];
  /** The edges between rows, as shares of the height, from the top. */
  rowEdges?: readonly number[];
}

export const CELL_SCOPES = ['None', 'Row', 'Column', 'Both'] as const;
export type CellScope = (typeof CELL_SCOPES)[number];

export interface TableCell {
  /** From 0, as is the column. */
  row: number;
  col: number;
  rowSpan: number;
  colSpan: number;
  header: boolean;
  /** Absent where the place of the cell tells it. */
  scope?: CellScope;
  id?: string;
  /** The ids of the header cells that describe it. */
  headers?: readonly string[];
}

/** By page id. A page that is absent has those of its file. */
export type ZonesOfPages = Readonly<Record<string, readonly ReadingZone[]>>;
