import { createContentMover } from '../../content/moveContent';
import { moveAnnotation } from '../../decorations/shrink/moveAnnotation';
import { normalizeRotation } from '../../geometry/crop';
import { type Matrix, multiplyMatrices } from '../../geometry/geometry';
import { annotations } from '../../pdf/annotations';
import { deleteEntries, nameAt, setEntries } from '../../pdf/objects';
import { pageRotation, uprightFrame, visibleBox } from '../../pdf/pageBoxes';
import type { PDFDict, PDFDocument, PDFPage, PDFRef } from '../../pdf/pdflib';
import { hasOwnLayer, makeLayerContent } from '../../redaction/ownLayer';
import type { PrintProfile } from '../printProfile';
import { moveViews } from './moveViews';
import { keepsPaper, planSheet, type SheetPlan } from './sheetPlan';

/** The pages that don't have the paper of a profile, each once: some files have a page at several places. */
export function pagesToReshape(doc: PDFDocument, paper: PrintProfile['page']) {
  if (keepsPaper(paper)) return [];
  const plans = new Map<PDFDict, { page: PDFPage; plan: SheetPlan }>();
  for (const page of doc.getPages()) {
    const plan = planSheet(uprightFrame(page), paper);
    if (plan) plans.set(page.node, { page, plan });
  }
  return [...plans.values()];
}

/** Of what lies on a page, links alone can be put elsewhere as they are: all else has a look that may have to turn. */
export const hasLooks = ({ page }: { page: PDFPage }) =>
  annotations(page).some(({ dict }) => nameAt(dict, 'Subtype') !== 'Link');

/** Gives the pages of an opened document the paper of a profile. Their links, and what leads to them, go with their content. */
export async function reshapePages(doc: PDFDocument, paper: PrintProfile['page']) {
  const moveContent = createContentMover(doc.context);
  const moved = new Map<PDFRef, Matrix>();
  const movedLinks = new Set<PDFDict>();
  for (const { page, plan } of pagesToReshape(doc, paper)) {
    if (plan === 'turned') {
      setEntries(page.node, { Rotate: normalizeRotation(pageRotation(page) + 90) });
      continue;
    }
    const matrix = multiplyMatrices(uprightFrame(page).matrix, plan.matrix);
    if (hasOwnLayer(page)) makeLayerContent(page);
    await moveContent(page, matrix, visibleBox(page));
    const sheet = [0, 0, plan.width, plan.height];
    setEntries(page.node, {
      MediaBox: sheet,
      CropBox: sheet,
      Rotate: 0,
    });
    deleteEntries(page.node, 'TrimBox', 'BleedBox', 'ArtBox', 'UserUnit', 'Thumb', 'VP');
    moved.set(page.ref, matrix);
    for (const { dict } of annotations(page)) if (!movedLinks.has(dict)) moveAnnotation(dict, matrix);
    for (const { dict } of annotations(page)) movedLinks.add(dict);
  }
  moveViews(doc, moved);
}
