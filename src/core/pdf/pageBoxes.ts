// The boxes of a page as the rendering engine takes them. The library's own accessors throw, or disagree with it.

import { type CropMargins, keptView, normalizeRotation, type ShownPart } from '../geometry/crop';
import {
  intersect,
  invertMatrix,
  type Matrix,
  multiplyMatrices,
  normalizeRect,
  type Rect,
  type Size,
  unionOf,
} from '../geometry/geometry';
import { localFrame } from '../geometry/viewGeometry';
import { asNumber, entryAt, inheritedAt, numberAt, objectAt, setEntry } from './objects';
import { PDFArray, type PDFDict, type PDFObject, type PDFPage } from './pdflib';

const LETTER: Rect = [0, 0, 612, 792];

type Page = Pick<PDFPage, 'node'> | { node: PDFDict };

/** Null for what is no rectangle. Its corners may be stored in any order. */
export function rectOf(array: PDFObject | undefined): Rect | null {
  if (!(array instanceof PDFArray)) return null;
  // Documents have thousands, and lists of their sides would take most of the time.
  const [x1, y1] = [asNumber(array.lookup(0)), asNumber(array.lookup(1))];
  const [x2, y2] = [asNumber(array.lookup(2)), asNumber(array.lookup(3))];
  return x1 === undefined || y1 === undefined || x2 === undefined || y2 === undefined
    ? null
    : normalizeRect(x1, y1, x2, y2);
}

/** A box without area is malformed. */
function boxOf(array: PDFObject | undefined): Rect | null {
  const rect = rectOf(array);
  return rect && intersect(rect, rect);
}

/** With the borders that a crop hides. */
export const wholeBox = ({ node }: Page): Rect => boxOf(inheritedAt(node, 'MediaBox')) ?? LETTER;

/** What is seen of a page, and so the frame of all that is placed on it. */
export function visibleBox({ node }: Page): Rect {
  const media = wholeBox({ node });
  return intersect(boxOf(inheritedAt(node, 'CropBox')) ?? media, media) ?? media;
}

/** What is no quarter turn counts as upright. */
export function pageRotation({ node }: Page): number {
  const degrees = asNumber(inheritedAt(node, 'Rotate')) ?? 0;
  return degrees % 90 === 0 ? normalizeRotation(degrees) : 0;
}

/** How many points one unit of the page is. */
export function userUnit({ node }: Page): number {
  const unit = numberAt(node, 'UserUnit') ?? 1;
  return unit > 0 ? unit : 1;
}

/**
 * The page as it is shown, its bottom left corner at the origin: upright, and in points, of which each of its units may
 * be several. The matrix leads there from page space.
 */
export function uprightFrame(page: Page): Size & { matrix: Matrix } {
  const { matrix, width, height } = localFrame(visibleBox(page), pageRotation(page));
  const unit = userUnit(page);
  return {
    matrix: multiplyMatrices(invertMatrix(matrix), [unit, 0, 0, unit, 0, 0]),
    width: width * unit,
    height: height * unit,
  };
}

/** Whatever the page has hidden or shown before. Its sheet grows where the box reaches beyond it. */
export function setVisibleBox({ node }: Page, box: Rect) {
  const sheet = wholeBox({ node });
  const whole = unionOf(sheet, box);
  if (String(whole) !== String(sheet)) setEntry(node, 'MediaBox', whole);
  setEntry(node, 'CropBox', box);
  for (const key of ['TrimBox', 'ArtBox', 'BleedBox']) {
    if (entryAt(node, key)) setEntry(node, key, intersect(boxOf(objectAt(node, key)) ?? box, box) ?? box);
  }
}

/** False, and the page stays as it is, for a crop that is empty or impossible. */
export function applyCrop(page: Page, margins: CropMargins | undefined, rotation: number): boolean {
  const view = visibleBox(page);
  const kept = keptView(view, margins, rotation);
  if (kept !== view) setVisibleBox(page, kept);
  return kept !== view;
}

/** What is seen of a page of a file once it is written as its record says. */
export const shownBox = (page: Page, { size, crop }: ShownPart): Rect => keptView(size?.view ?? visibleBox(page), crop);
