import { isOwnStream } from '../../content/pageContent';
import type { PageRef } from '../../document/pageRef';
import { centerOf, intersect, isInRect, type Rect } from '../../geometry/geometry';
import { editedBBox } from '../../pageObjects/editGeometry';
import type { ObjectEdit } from '../../pageObjects/objectEdit';
import { readPageObjects } from '../../pageObjects/scan';
import type { PDFPage } from '../../pdf/pdflib';
import { redactedAreas } from '../../redaction/redactedAreas';
import { withPlainIds } from './cellIds';
import type { ReadingZone } from './readingZone';
import { readStoredZones, writeStoredZones } from './storedZones';

/**
 * Stores the zones of a page that is written: those that the user has given it, or else those that its file has. What he
 * has written about something that goes from the page goes too.
 */
export function keepZones(
  page: PDFPage,
  sourcePage: PDFPage,
  { redactions, objectEdits }: Pick<PageRef, 'redactions' | 'objectEdits'>,
  changed: readonly ReadingZone[] | undefined,
) {
  const hasLost = redactions.length > 0 || objectEdits.some(edit => edit.deleted);
  if (!changed && !hasLost) return;
  const zones = changed ?? readStoredZones(page) ?? [];
  const areas = redactedAreas(sourcePage, redactions);
  const hasLostPictures = hasLost && zones.some(zone => zone.alt) ? pictureLoss(sourcePage, objectEdits) : () => false;
  writeStoredZones(
    page,
    zones.map(zone => {
      const isRedacted = rectsOf(zone).some(rect => areas.some(area => intersect(area, rect)));
      if (!isRedacted && !hasLostPictures(zone)) return zone;
      const { alt: _, ...silent } = zone;
      return isRedacted ? withPlainIds(silent) : silent;
    }),
  );
}

/** The rectangles of a zone, also those that a table has kept from before it was one. */
const rectsOf = ({ rect, parts = [] }: ReadingZone) => [rect, ...parts];

/** Whether pictures were deleted in a zone, and none is left there. */
function pictureLoss(sourcePage: PDFPage, edits: readonly ObjectEdit[]) {
  if (!edits.some(edit => edit.deleted)) return () => false;
  const pictures = readPageObjects(sourcePage, isOwnStream).flatMap(({ key, bbox, seen }) => {
    const edit = edits.find(({ id }) => id === key);
    const isGone = !!edit?.deleted;
    const box = edit && !isGone ? editedBBox(bbox, edit) : seen;
    return box ? { isGone, box } : [];
  });
  return (zone: ReadingZone) => {
    const own = pictures.filter(({ box }) => rectsOf(zone).some(rect => isAbout(rect, box)));
    return own.length > 0 && own.every(({ isGone }) => isGone);
  };
}

const isAbout = (zone: Rect, picture: Rect) => isInRect(centerOf(picture), zone) || isInRect(centerOf(zone), picture);
