import { intersect, type Rect } from '../../document/geometry';
import { pageRotation } from '../../pages/pageBoxes';
import { asDict, dictsAt, inheritedAt, nameAt, numberAt, objectAt } from '../../pdf/objects';
import { documentOver } from '../../pdf/openPdf';
import { type PDFDict, PDFPage, PDFPageLeaf } from '../../pdf/pdflib';
import { glyphsUnder } from '../../text/glyphsUnder';
import { salvagePageText } from '../../text/readPageText';
import { rectOf } from '../signatureFields';
import { showsPictureUnder, type Unpack } from './imagesUnder';
import type { Revision } from './revision';

/** Bits of /F. */
const [HIDDEN, NO_ZOOM, NO_ROTATE, NO_VIEW] = [2, 8, 16, 32];
/** So much smaller a page may be shown, while what doesn't shrink with it covers more and more. */
const SMALLEST_ZOOM = 0.25;

/** Square points: a quarter of a sheet of A4. */
const VAST = 125_000;

/** More than anybody needs to sign. */
export function isVast(widget: PDFDict): boolean {
  const [left, bottom, right, top] = seenRect(widget) ?? [0, 0, 0, 0];
  return (right - left) * (top - bottom) > VAST;
}

/** What a later revision has put on a page of the signed one. */
export interface Placed {
  page: PDFDict;
  widget: PDFDict;
}

/** Whether a new signature lies over what the page had to say: its text, an answer, a comment, another signature. */
export async function hidesInk(before: Revision, { page, widget }: Placed, unpack?: Unpack): Promise<boolean> {
  const zone = zoneOf(widget, page);
  if (!zone) return false;
  const isCovered = dictsAt(page, 'Annots').some(annotation => {
    const rect = showsSomething(annotation) && seenRect(annotation);
    return rect && intersect(rect, zone);
  });
  if (isCovered || !(page instanceof PDFPageLeaf)) return isCovered;
  const text = salvagePageText(PDFPage.of(page, before.root, documentOver(before.context)), undefined, [zone]);
  return (
    [...glyphsUnder(text, [zone])].some(({ glyph }) => glyph.text.trim()) ||
    showsPictureUnder(text, asDict(inheritedAt(page, 'Resources')), zone, unpack)
  );
}

const flagsOf = (annotation: PDFDict | undefined) => numberAt(annotation, 'F') ?? 0;

/** Where an annotation can be seen on an upright page. */
export function seenRect(annotation: PDFDict | undefined): Rect | null {
  const rect = annotation ? rectOf(annotation) : null;
  return flagsOf(annotation) & (HIDDEN | NO_VIEW) ? null : rect && intersect(rect, rect);
}

/** All that it may cover. */
function zoneOf(widget: PDFDict, page: PDFDict): Rect | null {
  const rect = seenRect(widget);
  if (!rect) return null;
  const [left, bottom, right, top] = rect;
  const flags = flagsOf(widget);
  const turns = flags & NO_ROTATE && pageRotation({ node: page }) !== 0;
  if (!turns && !(flags & NO_ZOOM)) return rect;
  // It hangs from its upper left corner.
  const reach = Math.max(right - left, top - bottom) / (flags & NO_ZOOM ? SMALLEST_ZOOM : 1);
  return [left - reach, top - reach, left + reach, top + reach];
}

/** Not a link, nor a field that is still empty. */
function showsSomething(annotation: PDFDict): boolean {
  const type = nameAt(annotation, 'Subtype');
  return type !== 'Link' && type !== 'Popup' && (type !== 'Widget' || !!objectAt(annotation, 'V'));
}
