import { createBinaries } from '../../document/binaries';
import { annotations, removeAnnotations } from '../../pdf/annotations';
import { nameAt, setEntries } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage } from '../../pdf/pdflib';
import { createFontsFor } from '../../systemFonts/fontsFor';
import { foreignLetters } from '../../systemFonts/foreignLetters';
import { letterFonts } from '../../systemFonts/systemFonts';
import { shownTexts } from '../text/shownTexts';
import { appearanceRect, writeAppearance } from './appearance';
import { readPageComments } from './readComments';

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
  const binaries = createBinaries();
  const commented = pages.filter(page => annotations(page).some(({ dict }) => isOfComment(dict)));
  const read = commented.map(page => ({ page, ...readPageComments(page, binaries) }));
  const undrawn = read.flatMap(({ page, comments, taken }) => {
    const lacking = new Set(taken.flatMap(({ index, hasLook }) => (hasLook ? [] : index)));
    const dicts = new Map(annotations(page).map(({ index, dict }) => [index, dict]));
    return comments.flatMap(comment => {
      const dict = dicts.get(comment.origin ?? -1);
      return dict && lacking.has(comment.origin ?? -1) ? [{ dict, comment }] : [];
    });
  });
  // At once: their ranks hold only until another preparation of the page removes some.
  for (const { page, taken } of read) {
    const answers = new Set(taken.flatMap(({ thread }) => thread));
    removeAnnotations(page, ({ index }) => answers.has(index));
  }

  const texts = shownTexts([{ annotations: undrawn.map(({ comment }) => comment) }]);
  const fontsFor = await createFontsFor(doc, await letterFonts(foreignLetters(texts)));
  for (const { dict, comment } of undrawn) {
    const N = writeAppearance(doc, fontsFor, comment);
    setEntries(dict, { Rect: appearanceRect(comment), AP: { N }, AS: undefined });
  }
}
