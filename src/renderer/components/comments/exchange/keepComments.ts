import type { Annotation } from '../../../../core/comments/annotation';
import { withoutOrigin } from '../../../../core/comments/copyComment';
import { addImported } from '../../../../core/comments/exchange/addImported';
import { comeFromOtherFormat, laidAsHere } from '../../../../core/comments/exchange/laidAsHere';
import { type MarkedWords, markedWords } from '../../../../core/comments/exchange/markedWords';
import { readPageComments } from '../../../../core/comments/file/readComments';
import { withProposals } from '../../../../core/comments/proposals';
import { createBinaries } from '../../../../core/document/binaries';
import type { PageIds, Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { editableDoc, sheetIn, sizeIn } from '../../../pdf/opening/source';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { documentState } from '../../../state/document/document';
import type { ActionWindow } from '../../../window/appWindow';
import { withOwnPicture } from '../stampPictures';
import { followWords, lettersOf } from './followWords';

/**
 * The pages that are to take the places of others, with the comments on those: what was said of a plan or a letter is also
 * said of its new version. `astray` counts the marks whose words are no longer there, `isOtherFormat` tells of a new
 * version whose size may have led them elsewhere.
 */
export async function keepComments(app: ActionWindow, replaced: PageIds, heirs: Pages) {
  await allCommentsRead(app);
  const old = app.get(documentState).pages.filter(({ id }) => replaced.has(id));
  const pages = [...heirs];
  let [kept, astray, otherFormat] = [0, 0, false];
  for (const [rank, page] of old.entries()) {
    app.signal.throwIfAborted();
    const at = Math.min(rank, pages.length - 1);
    const heir = pages[at];
    if (!heir || !page.annotations.length) continue;
    const { comments, lost, isOtherFormat } = await broughtTo(app, heir, page);
    pages[at] = { ...heir, annotations: [...heir.annotations, ...comments] };
    kept += comments.length;
    astray += lost;
    otherFormat ||= isOtherFormat && comments.length > 0;
  }
  return { pages, kept, astray, isOtherFormat: otherFormat };
}

/**
 * The comments of a page, where they belong on its heir; without those that this brings itself, unless more was said of
 * them here.
 */
async function broughtTo(app: ActionWindow, heir: PageRef, page: PageRef) {
  // A stamp whose look can't be drawn still says its label.
  const all = await Promise.all(
    withProposals(page).map(comment => withOwnPicture(app, page, comment).catch(() => comment)),
  );
  const comments = all.map(withoutOrigin);
  const marks = comments.filter(comment => 'quads' in comment);
  const letters = marks.length ? await lettersOf(app, page) : [];
  const words = new Map<string, MarkedWords>();
  for (const mark of marks) {
    const marked = markedWords(letters, mark);
    if (marked) words.set(mark.id, marked);
  }
  const [from, to] = [page, heir].map(page => sheetIn(app.doc.source(page.sourceId), page));
  const found = laidAsHere(
    {
      byPage: new Map([[0, comments]]),
      imported: comments.length,
      ignored: 0,
      words,
      ...(from && { sheets: new Map([[0, from]]) }),
    },
    () => to,
  );
  const { moved, astray } = await followWords(app, found, [heir]);
  const own = await ownComments(app, heir);
  const viewOf = (page: PageRef) => sizeIn(app.doc.source(page.sourceId), page)?.view;
  const { pages } = addImported([{ ...heir, annotations: own }], found, viewOf, moved);
  const known = new Set(own);
  const brought = (pages[0]?.annotations ?? []).filter(comment => !known.has(comment)).map(withoutOrigin);
  return {
    comments: brought,
    lost: brought.filter(({ id }) => astray.has(id)).length,
    isOtherFormat: comeFromOtherFormat(found, () => to),
  };
}

/** Those in its file, which are read only once the page is in the document. */
async function ownComments(app: ActionWindow, { sourceId, pageIndex }: PageRef): Promise<readonly Annotation[]> {
  const source = app.doc.source(sourceId);
  const inFile = source && !source.damaged ? (await editableDoc(source)).getPages()[pageIndex] : undefined;
  return inFile ? readPageComments(inFile, createBinaries()).comments : [];
}
