import type { AddedImage, AddedShape, AddedText } from '../../addedObjects/addedObject';
import type { Rgb } from '../../geometry/color';
import type { Point, Rect, Size } from '../../geometry/geometry';
import type { TextStyle } from '../../textStyle/textStyle';
import type { Reviewed } from '../changes/followedChanges';

/** What the advanced editor has added to a document, and its page records can't hold. It is never changed. */
export interface AdvancedExtras {
  /** In drawing order. */
  boxes: readonly ExtraBox[];
  /** The pages that were added, in no order. */
  pages: readonly ExtraPage[];
  /** The ids of the links that were added; they lie on their pages. */
  links: readonly string[];
  /** Of the first section, and of each that has none of its own. */
  bands: ExtraBands | null;
  /** By the id of the first page of a section. */
  sectionBands?: Readonly<Record<string, SectionBands>>;
  /** What the user has made of paragraphs, by page id, colon and block key. */
  paragraphs: Readonly<Record<string, ParagraphMark>>;
  /** What was accepted of the changes that are followed, so that undo lists them again. */
  reviewed?: Reviewed;
}

export interface ExtraPage {
  id: string;
  /** A new section begins with it. */
  section?: true;
  /** It has rows of a table that stands on the page before: no text comes between them. */
  goesOn?: true;
}

export interface ParagraphMark {
  /** One of `PARAGRAPH_STYLES`, or "custom:" and the id of the user's own. */
  style?: string;
  /** Of its list marks. */
  level?: 1 | 2 | 3;
}

/** Lengths are display points, from the top left corner of the page as it is shown. */
interface PlacedBox extends Size {
  id: string;
  /** The id of its page. */
  page: string;
  x: number;
  y: number;
  /** A safe web or mail address. */
  link?: string;
  /** The text below makes room for it. */
  push?: true;
  /** Of a table among the text, which nobody has moved by hand: where it stood when the editor was opened, in page space. */
  stood?: Rect;
  /** Likewise, of a text from another page: how far below it the next one begins, which may be the rest of its paragraph. */
  gap?: number;
}

export type ExtraBox = TextBox | TableBox | ImageBox | ShapeBox;

export interface TextBox extends PlacedBox {
  kind: 'text';
  /** Not yet broken into lines. */
  text: string;
  size: number;
  bold: boolean;
  italic: boolean;
  /** Helvetica when absent. */
  family?: string;
  /** Black when absent. */
  color?: Rgb;
  align?: 'center' | 'right' | 'justify';
  /** What else all of its text has, such as the distance between its lines. */
  otherStyle?: Partial<TextStyle>;
  /** At the top when absent. */
  valign?: 'middle' | 'bottom';
  /** Read from top to bottom, or from bottom to top. */
  orientation?: 90 | 270;
  /** Over `text`. */
  spans?: AddedText['spans'];
  /** It has come from another page, as a paragraph: what is below makes room once it grows. */
  isFree?: true;
}

export interface TableBox extends PlacedBox {
  kind: 'table';
  /** Row by row; each has as many. */
  cells: readonly (readonly string[])[];
  /** Of the letters of every cell that has no other one. */
  size: number;
  /** Shares of the width and the height. Equal when absent. */
  colWidths?: readonly number[];
  rowHeights?: readonly number[];
  /** As `cells`. Without them, all cells look alike. */
  looks?: readonly (readonly CellLook[])[];
  /** Thin black ones around every cell when absent. */
  rules?: TableRules;
  /** No text lies under it: what is below makes room once it grows. */
  isFree?: true;
  /** Of its rows that have gone on further pages, in points: the text below it follows those. */
  onward?: number;
  /** The one of the page's `erasedZones` in which it was printed. */
  printedIn?: Rect;
  /** The keys of the paragraphs that had its words. */
  printedBy?: readonly string[];
  /** Those that lay on it when it became one that can be changed. */
  comments?: readonly RowComment[];
  /** The same of zones that are to be redacted. */
  zones?: readonly RowZone[];
}

/** Something on the page that goes with a row. */
interface OnRow {
  /** One too many for what stands on the lowest rule. */
  row: number;
  /** From the left edge of the table and the upper one of the row to its middle, in points. */
  at: Point;
}

export interface RowComment extends OnRow {
  id: string;
}

export interface RowZone extends OnRow {
  /** As the record of its first page has it. */
  zone: Rect;
  page: string;
  /** Its row was removed. */
  isGone?: true;
}

/** What a cell has of its own. */
export interface CellLook {
  /** Of its letters, and of parts of its text. */
  style?: Partial<TextStyle>;
  spans?: AddedText['spans'];
  /** From the rule at which its lines begin, or end where they stand on the right, in points. */
  indent?: number;
  /** From the rule above it to the top of its first line, in points. */
  drop?: number;
  /** What is behind it. */
  fill?: Rgb;
  /** Boxes that are drawn in it, from its upper left corner. */
  marks?: readonly { rect: Rect; color: Rgb }[];
  /** How many columns and rows it covers, if it is more than one. */
  across?: number;
  down?: number;
}

export interface TableRule {
  /** In points. */
  width: number;
  color: Rgb;
}

/** Null where there is none. */
export interface TableRules {
  /** From the top edge down to the lowest one: over each column. */
  level: readonly (readonly (TableRule | null)[])[];
  /** For each row: from its left edge to the right one. */
  upright: readonly (readonly (TableRule | null)[])[];
}

/** From 0. */
export type Cell = readonly [row: number, column: number];

export interface ImageBox extends PlacedBox, Pick<AddedImage, 'format' | 'binary'> {
  kind: 'image';
  /** Of its file. */
  name?: string;
}

export interface ShapeBox extends PlacedBox, Pick<AddedShape, 'shape' | 'points'> {
  kind: 'shape';
  stroke: Rgb | null;
  fill: Rgb | null;
  lineWidth: number;
}

/** Texts in one line; {page} and {pages} stand for numbers. */
export interface ExtraBands {
  header: string;
  footer: string;
  size: number;
}

export interface SectionBands {
  /** Null for no headers and footers, whatever the section before has. */
  bands: ExtraBands | null;
  /** The pages of the section are numbered from 1. */
  restart?: true;
}

export const emptyExtras = (): AdvancedExtras => ({ boxes: [], pages: [], links: [], bands: null, paragraphs: {} });

let lastId = 0;

export const extraId = (kind: ExtraBox['kind'] | 'cell' | 'style') =>
  `ae-${kind}-${Date.now().toString(36)}${++lastId}`;

/** Of a paragraph in `AdvancedExtras`. */
export const frameKey = (pageId: string, { key }: { key: string }) => `${pageId}:${key}`;

const isBlank = (bands: ExtraBands | null | undefined) => !(bands && (bands.header + bands.footer).trim());

/** Whether it shows anything on the pages. */
export const hasExtras = ({ boxes, bands, sectionBands = {} }: AdvancedExtras) =>
  boxes.length > 0 || !isBlank(bands) || Object.values(sectionBands).some(({ bands }) => !isBlank(bands));

/** For a page that leaves the document: what lay on it goes, and its section joins the one before. */
export function withoutPage(extras: AdvancedExtras, pageId: string): AdvancedExtras {
  const { [pageId]: _, ...sections } = extras.sectionBands ?? {};
  const { sectionBands: _old, ...rest } = extras;
  return {
    ...rest,
    pages: extras.pages.filter(({ id }) => id !== pageId),
    boxes: extras.boxes.filter(({ page }) => page !== pageId),
    ...(Object.keys(sections).length > 0 && { sectionBands: sections }),
  };
}
