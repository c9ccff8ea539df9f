import { intersect, type Rect, type Size } from '../geometry/geometry';
import { visualSize } from '../geometry/viewGeometry';
import { objectAt } from '../pdf/objects';
import { pageRotation, rectOf, userUnit, visibleBox, wholeBox } from '../pdf/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';
import type { PrintedPage } from './sheet';

/** Boxes that were rounded when they were written still lie in each other. */
const ROUNDING = 0.01;

/** A page as it is shown or, with its bleed, what is cut out of it in the end and what is printed around that. */
export function pageFrame(page: PDFPage, bleed = false): PrintedPage {
  const seen = visibleBox(page);
  const whole: PrintedPage = {
    page,
    box: seen,
    finished: seen,
    rotation: pageRotation(page),
    unit: userUnit(page),
  };
  const trim = bleed && rectOf(objectAt(page.node, 'TrimBox'));
  if (!trim) return whole;
  // What is seen may be the finished format alone: the bleed lies around it.
  const box = intersect(rectOf(objectAt(page.node, 'BleedBox')) ?? seen, wholeBox(page));
  const finished = box && intersect(trim, box);
  return finished && contains(seen, trim) && contains(box, trim) ? { ...whole, box, finished } : whole;
}

/** Of the finished page as it is shown, in points. */
export function printedSize({ finished, rotation, unit }: PrintedPage): Size {
  const { width, height } = visualSize(finished, rotation);
  return { width: width * unit, height: height * unit };
}

const contains = (outer: Rect, inner: Rect) =>
  inner[0] >= outer[0] - ROUNDING &&
  inner[1] >= outer[1] - ROUNDING &&
  inner[2] <= outer[2] + ROUNDING &&
  inner[3] <= outer[3] + ROUNDING;
