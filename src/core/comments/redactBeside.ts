import { isWithin } from '../geometry/boxes';
import { inflate, type Rect } from '../geometry/geometry';
import { quadBoxes } from '../geometry/quadPoints';
import { annotations, type PageAnnotation, removeAnnotations } from '../pdf/annotations';
import {
  asDict,
  deleteEntries,
  dictAt,
  entryAt,
  itemsAt,
  nameAt,
  nameText,
  numbersAt,
  objectAt,
  setList,
} from '../pdf/objects';
import { rectOf } from '../pdf/pageBoxes';
import type { PDFDict, PDFObject, PDFPage } from '../pdf/pdflib';
import { textString } from '../pdf/textString';
import { isCovered } from './commentsLeft';
import { markRects } from './file/markRects';
import { isGrouped } from './file/threads';

/** What programs keep beside a page's content: pictures of it, words about it, and the data that it was made from. */
const COPIES = ['Thumb', 'PieceInfo', 'Metadata', 'AF', 'ID', 'DPart', 'SeparationInfo', 'PresSteps'];

/** So far beside its /Rect an annotation's marks may lie. */
const TOLERANCE = 2;

/**
 * Removes what lies on a page under its zones: comments with their answers and windows, links and fields. They are
 * deleted, so that no reply, no action and no tag keeps them in the file. Whatever repeats the page's content goes too.
 * Gives the files that went with all this: they may be attachments of the document as well. Under `commentZones`, links and
 * fields stay.
 */
export function redactBeside(page: PDFPage, zones: readonly Rect[], commentZones: readonly Rect[] = []): PDFObject[] {
  const both = [...zones, ...commentZones];
  const isUnder = ({ dict }: PageAnnotation) => {
    const taking = ['Link', 'Widget'].includes(nameAt(dict, 'Subtype') ?? '') ? zones : both;
    return areasOf(dict).some(area => isCovered(area, taking));
  };
  const lasting = annotations(page).filter(mark => isUnder(mark) && coversMore(mark.dict, both));
  const files = removeWithAnswers(page, isUnder, new Set(lasting.map(({ dict }) => dict)));
  // Its words may repeat what lay under the zones, as its answers do.
  for (const { dict } of lasting) deleteEntries(dict, 'Contents', 'RC', 'AP', 'RO', 'Popup');
  return [...files, ...dropCopies(page)];
}

/** Another program's mark of which the zones leave a part still tells what is to go there. */
const coversMore = (dict: PDFDict, zones: readonly Rect[]) =>
  nameAt(dict, 'Subtype') === 'Redact' &&
  !markRects(dict).every(rect => zones.some(zone => isWithin(rect, inflate(zone, TOLERANCE))));

/** For a page that has lost something: what repeats its content goes. Gives the files that went with it. */
export function dropCopies({ node }: PDFPage): PDFObject[] {
  const files = filesOf(node);
  deleteEntries(node, ...COPIES);
  return files;
}

const filesOf = (dict: PDFDict) => [...itemsAt(dict, 'AF'), ...itemsAt(dict, 'FS')];

/** Deletes annotations with their answers and windows, and gives the files that went with them. `lasting` lose only these. */
export function removeWithAnswers(
  page: PDFPage,
  goes: (annotation: PageAnnotation) => boolean,
  lasting: ReadonlySet<PDFDict> = new Set(),
): PDFObject[] {
  const going = withAnswers(annotations(page), goes);
  for (const [index, { dict }] of going) if (lasting.has(dict)) going.delete(index);
  removeAnnotations(page, ({ index }) => going.has(index));
  for (const { ref, dict } of going.values()) {
    if (nameAt(dict, 'Subtype') === 'Widget') forgetChoice(dict, ref);
    if (ref) page.doc.context.delete(ref);
  }
  return Array.from(going.values()).flatMap(({ dict }) => filesOf(dict));
}

/** Annotations that are shown in a place of their own, as no reader does with an answer or a window. */
export function annotationsInPlace(list: readonly PageAnnotation[]) {
  // Annotations without a reference have no answers.
  const here = new Set<PDFObject | undefined>(list.flatMap(({ ref }) => ref ?? []));
  return list.filter(({ dict }) => !here.has(leaderOf(dict)) || isGrouped(dict));
}

/** By their ranks. */
function withAnswers(list: readonly PageAnnotation[], goes: (annotation: PageAnnotation) => boolean) {
  const going = new Map<number, PageAnnotation>();
  const refs = new Set<PDFObject | undefined>();
  const take = (annotation: PageAnnotation) => {
    going.set(annotation.index, annotation);
    const { ref, dict } = annotation;
    for (const part of [ref, entryAt(dict, 'Popup'), isGrouped(dict) ? entryAt(dict, 'IRT') : undefined]) {
      if (part) refs.add(part);
    }
  };

  for (const annotation of annotationsInPlace(list)) if (goes(annotation)) take(annotation);
  for (let count = 0; count < going.size; ) {
    count = going.size;
    for (const annotation of list) {
      const { index, ref, dict } = annotation;
      if (!going.has(index) && ((ref && refs.has(ref)) || refs.has(leaderOf(dict)))) take(annotation);
    }
  }
  return going;
}

/** What it answers, or whose window it is. */
const leaderOf = (dict: PDFDict) => entryAt(dict, nameAt(dict, 'Subtype') === 'Popup' ? 'Parent' : 'IRT');

/** Marks and links can run over several lines, and leave out much of the first and the last. */
function areasOf(dict: PDFDict): Rect[] {
  const rect = rectOf(objectAt(dict, 'Rect'));
  if (!rect) return [];
  const quads = quadBoxes(numbersAt(dict, 'QuadPoints')?.map(number => number ?? Number.NaN) ?? []);
  const [left, bottom, right, top] = inflate(rect, TOLERANCE);
  const areWithin = quads.every(([x1, y1, x2, y2]) => x1 >= left && y1 >= bottom && x2 <= right && y2 <= top);
  return quads.length && areWithin ? quads : [rect];
}

/** The answer of a group of buttons names one of them, and the field lists what each stands for. */
function forgetChoice(button: PDFDict, ref: PDFObject | undefined) {
  const field = dictAt(button, 'Parent');
  if (!field || nameAt(field, 'FT') !== 'Btn') return;
  const kids = itemsAt(field, 'Kids');
  const options = itemsAt(field, 'Opt');
  const rank = kids.indexOf(ref as PDFObject);
  if (options[rank]) setList(field, 'Opt', options.with(rank, textString('')));

  const statesOf = (widget: PDFDict | undefined) => dictAt(dictAt(widget, 'AP'), 'N')?.keys().map(nameText) ?? [];
  const others = kids.filter(kid => kid !== ref).flatMap(kid => statesOf(asDict(field.context.lookup(kid))));
  for (const key of ['V', 'DV']) {
    const state = nameAt(field, key) ?? '';
    if (statesOf(button).includes(state) && !others.includes(state)) deleteEntries(field, key);
  }
}
