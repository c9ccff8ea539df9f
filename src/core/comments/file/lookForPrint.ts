import { isPrinted } from '../../content/annotationDrawings';
import { createBinaries } from '../../document/binaries';
import { annotations, removeAnnotations } from '../../pdf/annotations';
import { nameAt, setEntries } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage } from '../../pdf/pdflib';
import { createFontsFor } from '../../systemFonts/fontsFor';
import { foreignLetters } from '../../systemFonts/foreignLetters';
import { letterFonts } from '../../systemFonts/systemFonts';
import { annotationsInPlace } from '../redactBeside';
import { shownTexts } from '../text/shownTexts';
import { appearanceRect, writeAppearance } from './appearance';
import { hasLook } from './hasLook';
import { readComment } from './readComment';
import { privateCopy, readPageComments } from './readComments';

/** Markup annotations and their windows (ISO 32000-1, table 169), also those for which the editor has no comment. */
const KINDS = new Set(
  (
    'Text FreeText Line Square Circle Polygon PolyLine Highlight Underline Squiggly StrikeOut Stamp Caret Ink Popup ' +
    'FileAttachment Sound Redact Projection'
  ).split(' '),
);
export const isOfComment = (annotation: PDFDict) => KINDS.has(nameAt(annotation, 'Subtype') ?? '');

/**
 * Comments come to look as the window shows them, also in readers that don't draw them: those that left their look to
 * the readers get one, and the answers to a comment, which one reads beside the page, go.
 */
export async function giveCommentsLooks(doc: PDFDocument, pages: readonly PDFPage[]) {
  const commented = pages.filter(page => annotations(page).some(({ dict }) => isOfComment(dict)));
  for (const page of commented) {
    const { taken } = readPageComments(page, createBinaries());
    const answers = new Set(taken.flatMap(({ thread }) => thread));
    removeAnnotations(page, ({ index }) => answers.has(index));
  }
  const left = commented.flatMap(page => annotationsInPlace(annotations(page))).map(({ dict }) => dict);
  await giveMissingLooks(
    doc,
    left.filter(dict => isOfComment(dict) && isPrinted(dict)),
  );
}

export async function giveMissingLooks(doc: PDFDocument, comments: readonly PDFDict[]) {
  const binaries = createBinaries();
  const now = new Date().toISOString();
  const undrawn = comments.flatMap(dict => {
    const comment = hasLook(dict) ? undefined : readComment(dict, privateCopy(dict), binaries, now);
    return comment ? [{ dict, comment }] : [];
  });
  if (undrawn.length === 0) return;
  const texts = shownTexts([{ annotations: undrawn.map(({ comment }) => comment) }]);
  const fontsFor = await createFontsFor(doc, await letterFonts(foreignLetters(texts)));
  for (const { dict, comment } of undrawn) {
    const N = writeAppearance(doc, fontsFor, comment);
    setEntries(dict, { Rect: appearanceRect(comment), AP: { N }, AS: undefined });
  }
}
