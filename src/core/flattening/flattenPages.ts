import { giveMissingLooks } from '../comments/file/lookForPrint';
import { isGrouped } from '../comments/file/threads';
import { annotationsInPlace, removeWithAnswers } from '../comments/redactBeside';
import { isOnScreen, placedLook } from '../content/annotationDrawings';
import { giveAnswersLooks } from '../forms/answers/giveAnswersLooks';
import { dropUnshownFields } from '../forms/file/rebuildAcroForm';
import { annotations, removeAnnotations } from '../pdf/annotations';
import { asDict, deleteEntries, entryAt, nameAt } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFPage, PDFRef } from '../pdf/pdflib';
import type { DrawnTag } from '../structure/tagChanges';
import { createAnnotationDrawing } from './drawAnnotations';
import { fieldsToKeep } from './fieldsToKeep';
import { type FlattenChoice, groupOfSubtype } from './flattenChoice';

export interface Flattened {
  /** How many annotations have gone. */
  removed: number;
  /** The files that went with comments. */
  files: PDFObject[];
  /** How what is drawn now is tagged, by the annotation that it was. */
  tags: Map<PDFRef, DrawnTag>;
  /** The full names of fields that stay, since the pages can't show their answers. */
  keptFields: string[];
}

const subtypeOf = (dict: PDFDict) => nameAt(dict, 'Subtype') ?? '';
const isWidget = (dict: PDFDict) => subtypeOf(dict) === 'Widget';
const isShown = (dict: PDFDict) => isOnScreen(dict) && subtypeOf(dict) !== 'Popup';

/**
 * Draws the chosen comments and fields into their pages, as the screen shows them. Nothing else is left of them, nor of
 * what was answered to a comment. `failedFields` have refused the answers that the user gave; `hasTags` says that the
 * document is going to be a tagged one.
 */
export async function flattenPages(
  doc: PDFDocument,
  { comments, fields }: Pick<FlattenChoice, 'comments' | 'fields'>,
  failedFields: readonly string[] = [],
  hasTags = false,
): Promise<Flattened> {
  const groups = new Set<string | null>(comments);
  const pages = doc.getPages().flatMap(page => {
    const list = annotations(page);
    const windows = new Set(list.map(({ dict }) => entryAt(dict, 'Popup')));
    const chosen = annotationsInPlace(list).filter(({ ref, dict }) => {
      if (isWidget(dict)) return fields;
      // A window that belongs to none of the page's comments may still lead to a deleted one.
      if (subtypeOf(dict) === 'Popup') return groups.size > 0 && !windows.has(ref);
      return groups.has(groupOfSubtype(subtypeOf(dict)));
    });
    return chosen.length ? [{ page, chosen }] : [];
  });
  if (fields) await giveAnswersLooks(doc, isShown);
  const shown = pages.flatMap(({ chosen }) => chosen.flatMap(({ dict }) => (isShown(dict) ? dict : [])));
  await giveMissingLooks(
    doc,
    shown.filter(dict => !isWidget(dict)),
  );

  const drawing = pages.map(({ page, chosen }) => ({
    page,
    looks: chosen.map(annotation => ({
      ...annotation,
      look: isShown(annotation.dict) ? placedLook(page, annotation.dict) : undefined,
    })),
  }));
  const undrawn = drawing.flatMap(({ looks }) =>
    looks.flatMap(({ dict, look }) => (!look && isWidget(dict) && isShown(dict) ? dict : [])),
  );
  const kept = fields ? fieldsToKeep(doc, failedFields, new Set(undrawn)) : [];
  const staying = new Set(kept.flatMap(({ widgets }) => widgets.map(({ dict }) => dict)));

  const draw = createAnnotationDrawing(doc, hasTags);
  const flattened: Flattened = { removed: 0, files: [], tags: new Map(), keptFields: kept.map(({ name }) => name) };
  for (const { page, looks } of drawing) {
    const going = looks.filter(({ dict }) => !staying.has(dict));
    const tags = await draw(
      page,
      going.flatMap(({ look, ...annotation }) => (look ? { ...annotation, look } : [])),
    );
    for (const [ref, tag] of tags) flattened.tags.set(ref, tag);
    flattened.removed += going.length;
    flattened.files.push(...remove(page, new Set(going.map(({ dict }) => dict))));
    // The thumbnail may show the annotations as they were before.
    deleteEntries(page.node, 'Thumb');
  }
  if (fields) dropUnshownFields(doc);
  return flattened;
}

/** Gives the files that went with them. */
function remove(page: PDFPage, going: ReadonlySet<PDFDict>): PDFObject[] {
  // The form forgets all its widgets at once.
  removeAnnotations(page, ({ dict }) => isWidget(dict) && going.has(dict));
  for (const { dict } of annotations(page)) leaveGroup(dict, going);
  return removeWithAnswers(page, ({ dict }) => going.has(dict));
}

/** Of two that make one proposal, such as a new word and the line through the old one, one may stay alone. */
function leaveGroup(dict: PDFDict, going: ReadonlySet<PDFDict>) {
  const leader = isGrouped(dict) && asDict(dict.context.lookup(entryAt(dict, 'IRT')));
  if (leader && going.has(leader) !== going.has(dict)) deleteEntries(dict, 'IRT', 'RT');
}
