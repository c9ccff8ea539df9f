import { placedLook } from '../../content/annotationDrawings';
import { isSignature } from '../../forms/file/fieldTree';
import { clampInto, touches } from '../../geometry/boxes';
import { boundsOf, inflate, intersect, type Rect, unionOf } from '../../geometry/geometry';
import { annotations } from '../../pdf/annotations';
import {
  asDict,
  asName,
  asStream,
  asText,
  dictAt,
  entryAt,
  inheritedAt,
  itemsAt,
  nameAt,
  objectAt,
} from '../../pdf/objects';
import { documentOver } from '../../pdf/openPdf';
import { wholeBox } from '../../pdf/pageBoxes';
import { type PDFDict, type PDFObject, type PDFPage, PDFRef, PDFStream } from '../../pdf/pdflib';
import { asPage } from '../../text/asPage';
import { plainLines } from '../../text/plainText';
import { refsBelow } from './belongings';
import { coversOf } from './coversOf';
import { type HiddenZones, seenRect } from './hidesInk';
import type { LaterSignatures } from './laterSignatures';
import type { Revision } from './revision';
import { createSameness } from './sameness';
import { type Cover, THICK, Veil } from './veil';

/** A comment or a field that was added or changed. */
export interface ChangedAnnotation {
  page: PDFPage;
  dict: PDFDict;
  /** As the signed revision has it, on its page. */
  old: { page: PDFPage; dict: PDFDict | undefined };
}

/** On the pages that were signed. New signatures are judged by themselves. */
export function* changedAnnotations(
  before: Revision,
  after: Revision,
  touched: ReadonlySet<PDFRef>,
  { parts }: LaterSignatures,
): Generator<ChangedAnnotation> {
  const earlier = documentOver(before.context).getPages();
  const byRef = new Map(earlier.map(page => [page.ref, page]));
  // Mostly a changed look has another number. Otherwise all of them must be gone through.
  const mayBeLook = [...touched].some(ref => isPartOfLook(before.at(ref)));
  const isSameObject = createSameness(before.context, after.context);
  const isTouched = (entry: PDFObject) => entry instanceof PDFRef && touched.has(entry);
  for (const [index, page] of documentOver(after.context).getPages().entries()) {
    // Some programs write a page anew, with another number.
    const old = byRef.get(page.ref) ?? earlier[index];
    const list = entryAt(page.node, 'Annots');
    const mayDiffer = mayBeLook || touched.has(page.ref) || (list && isTouched(list));
    if (!old || !(mayDiffer || itemsAt(page.node, 'Annots').some(isTouched))) continue;
    const known = new Set(annotations(old).map(({ ref }) => ref));
    // Some stand in the list itself, which is another one once a comment is added.
    const direct = annotations(old).filter(({ ref }) => !ref);
    for (const { ref, dict } of annotations(page)) {
      if (!ref && direct.some(({ dict: was }) => isSameObject(was, dict))) continue;
      const isKept = ref && known.has(ref);
      const isSame =
        isKept && !touched.has(ref) && ![...refsBelow(after, [entryAt(dict, 'AP')])].some(inner => touched.has(inner));
      if (isSame || parts.has(dict)) continue;
      yield { page, dict, old: { page: old, dict: isKept ? asDict(before.at(ref)) : undefined } };
    }
  }
}

/** Whether an annotation can be shown by it: a drawing, or the list of those for its states. */
const isPartOfLook = (object: PDFObject | undefined) =>
  object instanceof PDFStream ? !!objectAt(object.dict, 'BBox') : !!objectAt(asDict(object), 'N');

/**
 * Where the pages that were signed can't be seen any more, and could be before. Comments and fields that touch each other are
 * looked at together: each may hide too little.
 */
export function* newlyHidden(changed: readonly ChangedAnnotation[]): Generator<HiddenZones> {
  const drawn = changed.flatMap(({ page, dict, old }) => {
    const covers = coversOf(page, dict);
    const reach = covers.map(boxOf).reduce<Rect | undefined>((all, box) => (all ? unionOf(all, box) : box), undefined);
    const box = reach && intersect(inflate(reach, THICK), wholeBox(old.page));
    return box ? [{ box, covers, old, before: old.dict ? coversOf(old.page, old.dict) : [] }] : [];
  });
  for (const { box, old } of drawn) {
    const [before, after] = [new Veil(box), new Veil(box)];
    for (const other of drawn) {
      if (other.old.page !== old.page || !touches(other.box, box)) continue;
      for (const cover of other.before) before.put(cover);
      for (const cover of other.covers) after.put(cover);
    }
    const zones = after.hiddenSince(before);
    if (zones.length) yield { page: old.page.ref, zones, self: old.dict };
  }
}

function boxOf({ outlines, clip }: Cover): Rect {
  const box = boundsOf(outlines.flat());
  return clip ? clampInto(box, clip) : box;
}

/** As a text or a name, which most answers are. */
export function hasOtherAnswer({ dict, old }: ChangedAnnotation): boolean {
  const [was, is] = [old.dict, dict].map(field => field && inheritedAt(field, 'V'));
  return !!old.dict && !isSignature(dict) && (asText(was) ?? asName(was)) !== (asText(is) ?? asName(is));
}

/** Points: an answer stays on its line. */
const MOST_MOVED = 6;

/**
 * Whether a field shows something else than before for the same answer, or elsewhere. Of a signature that is a picture, too:
 * it could come to stand under other words. What can't be read tells nothing.
 */
export function showsOtherwise({ page, dict, old }: ChangedAnnotation): boolean {
  if (!old.dict || nameAt(old.dict, 'Subtype') !== 'Widget') return false;
  const [before, after] = [seenRect(old.dict), seenRect(dict)];
  const isSigned = isSignature(old.dict) && !!inheritedAt(old.dict, 'V');
  const was = before && wordsOf(old.page, old.dict);
  if (!before || !(was || isSigned)) return false;
  const isInPlace = after && before.every((side, index) => Math.abs(side - (after[index] as number)) <= MOST_MOVED);
  if (!isInPlace) return true;
  if (isSigned) {
    const isSame = createSameness(old.dict.context, dict.context);
    return !isSame(entryAt(old.dict, 'AP'), entryAt(dict, 'AP'));
  }
  // Without a drawing, readers draw the answer.
  return !!dictAt(dict, 'AP') && was !== wordsOf(page, dict);
}

/** Without a drawing, readers show the answer itself, unless a script gives it another form. */
function wordsOf(page: PDFPage, annotation: PDFDict): string {
  const look = asStream(page.doc.context.lookup(placedLook(page, annotation)?.form));
  const isDrawnByReaders =
    !dictAt(annotation, 'AP') && !inheritedAt(annotation, 'AA') && asName(inheritedAt(annotation, 'FT')) === 'Tx';
  const words = look
    ? plainLines(asPage(page, look)).join('')
    : isDrawnByReaders
      ? asText(inheritedAt(annotation, 'V'))
      : '';
  return (words ?? '').replace(/\s/g, '');
}
