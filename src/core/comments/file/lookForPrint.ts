import { createBinaries } from '../../document/binaries';
import { annotations, removeAnnotations } from '../../pdf/annotations';
import { nameAt, setEntries } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage } from '../../pdf/pdflib';
import { createFontsFor } from '../../systemFonts/fontsFor';
import { foreignLetters } from '../../systemFonts/foreignLetters';
import { letterFonts } from '../../systemFonts/systemFonts';
import type { Annotation } from '../annotation';
import { shownTexts } from '../text/shownTexts';
import { appearanceRect, writeAppearance } from './appearance';
import { hasLook } from './hasLook';
import { type PageComments, readPageComments } from './readComments';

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
  const read = readComments(pages, isOfComment);
  const undrawn = read.flatMap(undrawnOn);
  // At once: their ranks hold only until another preparation of the page removes some.
  for (const { page, taken } of read) {
    const answers = new Set(taken.flatMap(({ thread }) => thread));
    removeAnnotations(page, ({ index }) => answers.has(index));
  }
  await draw(doc, undrawn);
}

/** The same for these comments alone, whose answers stay. */
export async function giveMissingLooks(
  doc: PDFDocument,
  pages: readonly PDFPage[],
  isWanted: (annotation: PDFDict) => boolean,
) {
  const read = readComments(pages, dict => isWanted(dict) && !hasLook(dict));
  await draw(
    doc,
    read.flatMap(undrawnOn).filter(({ dict }) => isWanted(dict)),
  );
}

type ReadPage = PageComments & { page: PDFPage };

function readComments(pages: readonly PDFPage[], isWanted: (annotation: PDFDict) => boolean): ReadPage[] {
  const binaries = createBinaries();
  const commented = pages.filter(page => annotations(page).some(({ dict }) => isWanted(dict)));
  return commented.map(page => ({ page, ...readPageComments(page, binaries) }));
}

interface Undrawn {
  dict: PDFDict;
  comment: Annotation;
}

function undrawnOn({ page, comments, taken }: ReadPage): Undrawn[] {
  const lacking = new Set(taken.flatMap(({ index, hasLook }) => (hasLook ? [] : index)));
  const dicts = new Map(annotations(page).map(({ index, dict }) => [index, dict]));
  return comments.flatMap(comment => {
    const dict = dicts.get(comment.origin ?? -1);
    return dict && lacking.has(comment.origin ?? -1) ? [{ dict, comment }] : [];
  });
}

async function draw(doc: PDFDocument, undrawn: readonly Undrawn[]) {
  if (undrawn.length === 0) return;
  const texts = shownTexts([{ annotations: undrawn.map(({ comment }) => comment) }]);
  const fontsFor = await createFontsFor(doc, await letterFonts(foreignLetters(texts)));
  for (const { dict, comment } of undrawn) {
    const N = writeAppearance(doc, fontsFor, comment);
    setEntries(dict, { Rect: appearanceRect(comment), AP: { N }, AS: undefined });
  }
}
