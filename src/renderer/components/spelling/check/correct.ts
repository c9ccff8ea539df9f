/*
 * Writes accepted corrections into the document in a single update and returns those it had to
 * leave out. Fonts of the affected added texts are loaded first, because both the cell test and
 * the rewriting then run synchronously. The remaining corrections are folded over the page list,
 * so each one works on the pages that the one before it returned. Form fields take another path:
 * their new texts are gathered as answers and go into the document's extras. A target that is no
 * longer there leaves the pages as they were.
 */
import type { AddedText } from '../../../../core/addedObjects/addedObject';
import { outgrowsCell } from '../../../../core/addedObjects/fitText';
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import { replaceInObject } from '../../../../core/advancedEditor/changes/replaceInTexts';
import { rewrite } from '../../../../core/comments/text/textFrame';
import { changePage, type Pages } from '../../../../core/document/pageList';
import { replaceAnnotation, setTextEdit } from '../../../../core/opening/pageEdits';
import { blockOf } from '../../../../core/spelling/targets';
import { type Correction, replaceSpans } from '../../../../core/spelling/walk';
import { editOf, makeEdit } from '../../../pdf/editing/pageEditing';
import { authorState } from '../../../state/comments/author';
import { viewOfPage } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { withAnswers } from '../../../state/forms/formAnswers';
import { documentForm } from '../../../state/forms/forms';
import { replaceParts } from '../../../state/typing/letterLooks';
import { withEdit } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';

/**
 * Writes them into the document, as one step. Answers with those that are left out: a cell can't grow here, and its text
 * would cover the next ones.
 */
export async function correct(app: AppWindow, all: readonly Correction[]): Promise<readonly Correction[]> {
  // Has to be finished before the filter below: that test lays out the corrected text, and it
  // can't wait for a face to arrive.
  await loadFonts(app, all);
  const left = all.filter(correction => !fitsInCell(app, correction));
  const corrections = all.filter(correction => !left.includes(correction));
  // When everything is left out, the document isn't updated at all.
  if (!corrections.length) return left;
  // A field gives one [id, new text] pair, the other kinds give an empty list that flatMap drops.
  // The pairs become the object of answers below.
  const answers = corrections.flatMap(({ text: { kind, id, text }, spans, by }) =>
    kind === 'field' ? [[id, replaceSpans(text, spans, by)] as const] : [],
  );
  app.doc.updateBoth(document => ({
    ...document,
    pages: corrections.reduce((pages, correction) => corrected(app, pages, correction), document.pages),
    extras: answers.length
      ? withAnswers(document.extras, Object.fromEntries(answers), app.get(documentForm))
      : document.extras,
  }));
  return left;
}

/**
 * Only an added text can fail this test. Other kinds pass, and so does an object that is gone,
 * since its kind then reads as undefined, which isn't 'text' either.
 */
function fitsInCell(app: AppWindow, correction: Correction) {
  const { kind, id, pageId } = correction.text;
  if (kind !== 'object') return true;
  const page = app.get(documentState).pages.find(page => page.id === pageId);
  const object = page?.objects.find(object => object.id === id);
  return object?.kind !== 'text' || !outgrowsCell(object, correctedObject(object, correction));
}

/**
 * The find function ignores the text it is given and answers with the known spans, so the
 * replacement happens at exactly these places: a span from 4 to 7 becomes [4, 7], even if the same
 * word also stands elsewhere.
 */
const correctedObject = (object: AddedText, { spans, by }: Correction) =>
  replaceInObject(object, { find: () => spans.map(({ start, end }) => [start, end]), by, count: 0 }) as AddedText;

/** The frame of an added text is as large as its letters. */
async function loadFonts(app: AppWindow, corrections: readonly Correction[]) {
  // flatMap doesn't take strings apart, so an id stays whole, while the empty list of another kind
  // vanishes.
  const ids = new Set(corrections.flatMap(({ text: { kind, id } }) => (kind === 'object' ? id : [])));
  if (!ids.size) return;
  const objects = app.get(documentState).pages.flatMap(({ objects }) => objects.filter(({ id }) => ids.has(id)));
  await Promise.all(objects.map(object => object.kind === 'text' && loadFaces(object.style, object.spans)));
}

/**
 * Returns the same page list when the page, the edit or the comment can't be found, so that one
 * lost target doesn't stop the rest of the fold.
 */
function corrected(app: AppWindow, pages: Pages, correction: Correction): Pages {
  const { text: target, spans, by } = correction;
  const { kind, id, pageId = '', replyId } = target;
  const page = pages.find(page => page.id === pageId);
  if (!page || kind === 'field') return pages;
  // Built from the text that was checked, because the spans count from its start: "teh cat" with
  // the span 0 to 3 and "the" gives "the cat".
  const text = replaceSpans(target.text, spans, by);

  if (kind === 'object')
    return changePage(pages, pageId, ({ objects }) => ({
      objects: objects.map(object =>
        object.id === id && object.kind === 'text' ? correctedObject(object, correction) : object,
      ),
    }));

  if (kind === 'block') {
    const block = blockOf(target);
    // The letters around a word keep their look.
    if (block) {
      const parts = spans.map(({ start, end }) => [start, end] as const);
      return withEdit(pages, pageId, replaceParts(makeEdit(block, editOf(page, block), {}), block, parts, by), block);
    }
    // A paragraph without a block, such as a scan's, is found by the id of its text edit. Only the
    // text of that edit changes, its other properties are kept.
    const edit = page.textEdits.find(edit => edit.id === id);
    return edit ? setTextEdit(pages, pageId, { ...edit, text }) : pages;
  }

  const comment = page.annotations.find(comment => comment.id === id);
  if (!comment) return pages;
  if (kind === 'annotation')
    return replaceAnnotation(
      pages,
      pageId,
      rewrite(comment, text, viewOfPage(app, pageId)),
      app.get(authorState).author,
    );
  // What is left here is a reply inside a comment. The comment is copied with the one reply
  // changed, which also gets a new modification time.
  const modified = new Date().toISOString();
  const replies = comment.replies?.map(reply =>
    reply.id === replyId ? { ...reply, contents: text, modified } : reply,
  );
  // Comparing by identity works because the comment was taken from this same page list. If it has
  // no replies, the old object stays.
  return changePage(pages, pageId, ({ annotations }) => ({
    annotations: annotations.map(old => (old === comment && replies ? { ...comment, replies } : old)),
  }));
}
