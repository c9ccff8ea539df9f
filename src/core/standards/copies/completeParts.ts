/*
 * Repairs small structural gaps in place: first empty destinations and the looks of form widgets,
 * over the dictionaries it is given, then the bookmark tree, then boxes, resources and annotations
 * page by page.
 */
import { intersect } from '../../geometry/geometry';
import { outlineNodes, writeOutlineTree } from '../../links/outlineTree';
import { annotations } from '../../pdf/annotations';
import {
  asDict,
  asList,
  deleteEntries,
  dictAt,
  entryAt,
  inheritedAt,
  nameAt,
  numberAt,
  objectAt,
  setEntry,
} from '../../pdf/objects';
import { rectOf, wholeBox } from '../../pdf/pageBoxes';
import type { PDFDict, PDFDocument, PDFObject } from '../../pdf/pdflib';
import { giveEmptyLook } from '../rules/annotationRules';

/** Bits of /F. */
const [NO_ZOOM, NO_ROTATE] = [8, 16];

/**
 * Takes a destination or a GoTo action, whose D is then the destination. Only an empty array
 * counts, so [] leads nowhere, while a named destination or a missing target gives undefined and
 * is left alone.
 */
function leadsNowhere(target: PDFObject | undefined): boolean {
  const action = asDict(target);
  const destination = nameAt(action, 'S') === 'GoTo' ? objectAt(action, 'D') : target;
  return asList(destination)?.length === 0;
}

/** Gives pages, notes and bookmarks what they have to have: readers do without, a strict check may not. */
export function completeParts(doc: PDFDocument, dicts: readonly PDFDict[]) {
  for (const dict of dicts) {
    for (const key of ['OpenAction', 'A', 'Dest']) if (leadsNowhere(objectAt(dict, key))) deleteEntries(dict, key);
  }
  // Signatures may take no room, or be on no page.
  for (const dict of dicts) {
    if (nameAt(dict, 'Subtype') !== 'Widget') continue;
    const looks = dictAt(dict, 'AP');
    // When N is a dictionary it holds one look for each state, and AS has to choose among them.
    // Off is the state of an unticked box.
    if (!looks) giveEmptyLook(dict);
    else if (dictAt(looks, 'N') && !entryAt(dict, 'AS')) setEntry(dict, 'AS', 'Off');
  }
  const bookmarks = outlineNodes(doc);
  if (bookmarks.length > 0) writeOutlineTree(doc, bookmarks);
  for (const page of doc.getPages()) {
    if (!inheritedAt(page.node, 'Resources')) setEntry(page.node, 'Resources', {});
    // Readers take no notice of a box without area.
    const whole = wholeBox(page);
    for (const key of ['MediaBox', 'CropBox', 'BleedBox', 'TrimBox', 'ArtBox']) {
      const box = rectOf(objectAt(page.node, key));
      // A box without area has no intersection even with itself. A page needs its MediaBox, which
      // therefore gets the whole box worked out before this loop; the other boxes are optional.
      if (box && !intersect(box, box)) setEntry(page.node, key, key === 'MediaBox' ? whole : undefined);
    }
    for (const { dict } of annotations(page)) {
      if (!entryAt(dict, 'Rect')) setEntry(dict, 'Rect', [0, 0, 0, 0]);
      // The other flags stay: 4 becomes 4 | 8 | 16 = 28.
      if (nameAt(dict, 'Subtype') === 'Text') setEntry(dict, 'F', (numberAt(dict, 'F') ?? 0) | NO_ZOOM | NO_ROTATE);
    }
  }
}
