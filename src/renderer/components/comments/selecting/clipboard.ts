/*
 * Copies, cuts and pastes comments, and repeats a stamp on the other pages. Copying and cutting go
 * through `withOwnPictures`, whose callback fills the clipboard slice. Pasting first fetches files
 * that the comments need and the document lacks, then `place` fits the copies onto the sheet, adds
 * them and selects them. Each change of pages is made in a single `update`.
 */
import type { Annotation } from '../../../../core/comments/annotation';
import { copyComment, copyStamp, moveOnPage } from '../../../../core/comments/copyComment';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import { translateAnnotation } from '../../../../core/comments/shape/changeShape';
import { changePages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import type { Point } from '../../../../core/geometry/geometry';
import { addAnnotation } from '../../../../core/opening/pageEdits';
import { besideOthers, movesOnto } from '../../../../core/placed/placeOnSheet';
import { t } from '../../../i18n';
import { sheetIn } from '../../../pdf/opening/source';
import { commentClipboard, fetchFiles, missingFiles } from '../../../state/comments/commentClipboard';
import {
  commentsUi,
  endHiding,
  findComment,
  holdBinary,
  mayComment,
  removeComments,
  selectComment,
} from '../../../state/comments/comments';
import { documentState, sourceLookup } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import type { CommentSelection } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';
import { withOwnPictures } from '../stampPictures';

const sheetOf = (app: AppWindow, page: PageRef) => sheetIn(app.get(sourceLookup)(page.sourceId), page);

const pageOf = (app: AppWindow, pageId: string) => app.get(documentState).pages.find(({ id }) => id === pageId);

/**
 * Calls `holdBinary` for every comment before the slice takes the list; copy and cut both store
 * through here.
 */
function hold(app: AppWindow, comments: readonly Annotation[]) {
  for (const comment of comments) holdBinary(comment);
  app.set(commentClipboard, { comments });
}

export const copy = (app: AppWindow, comments: readonly Annotation[]) =>
  withOwnPictures(app, comments, copies => {
    hold(app, copies);
    setStatus(
      app,
      copies.length > 1
        ? t('{count} commentaires copiés : Ctrl+V sur la page voulue.', { count: copies.length })
        : t('Commentaire copié : Ctrl+V (ou clic droit › Coller) sur la page voulue.'),
    );
  });

/**
 * The comments are removed inside the callback, so they stay on the page until their copies are
 * ready.
 */
export const cut = (app: AppWindow, pageId: string, comments: readonly Annotation[]) =>
  withOwnPictures(app, comments, copies => take(app, pageId, comments, copies));

/**
 * Puts on the clipboard just what was really removed, each as its prepared copy if there is one.
 * If nothing could be removed, the clipboard keeps what it held.
 */
function take(app: AppWindow, pageId: string, comments: readonly Annotation[], copies: readonly Annotation[]) {
  const removed = removeComments(app, pageId, comments);
  if (!removed.length) return;
  hold(
    app,
    removed.map(gone => copies.find(({ id }) => id === gone.id) ?? gone),
  );
  // Otherwise the status bar says that some were protected.
  if (removed.length < comments.length) return;
  setStatus(
    app,
    removed.length > 1
      ? t('{count} commentaires coupés : Ctrl+V sur la page voulue.', { count: removed.length })
      : t('Commentaire coupé : Ctrl+V (ou clic droit › Coller) sur la page voulue.'),
  );
}

/** One step of undo. What comes from another tab gets its files first. */
export function paste(app: AppWindow, pageId: string) {
  const { comments } = app.get(commentClipboard);
  // Where commenting is not allowed nothing is fetched, and `place` then stops at the same check.
  const missing = mayComment(app) ? missingFiles(comments) : [];
  if (!missing.length) return place(app, pageId, comments);
  return app.run(t('commentaire d’un autre document'), async app => {
    // Nothing is pasted when the files cannot be had, so no comment arrives without its file.
    if (await fetchFiles(app, missing)) place(app, pageId, comments);
    else setStatus(app, t('Le fichier de ce commentaire n’est plus disponible : copiez le commentaire de nouveau.'));
  });
}

function place(app: AppWindow, pageId: string, comments: readonly Annotation[]) {
  const page = pageOf(app, pageId);
  const sheet = page && sheetOf(app, page);
  // An empty clipboard ends here, which is why `first` below is sure to exist.
  if (!comments.length || !sheet || !mayComment(app)) return;
  const { view } = sheet.size;
  const moves = movesOnto(comments.map(annotationBounds), view);
  // `moves` runs parallel to `comments`, so both must keep their order: the move at index 1
  // belongs to the second comment.
  const seen = comments.map((comment, at) => translateAnnotation(copyComment(comment), ...(moves[at] as Point)));
  // Worked out after the move onto this sheet, because the places are compared with the comments
  // already there. One offset serves the whole group.
  const beside = besideOthers(seen.map(annotationBounds), page.annotations.map(annotationBounds));
  const copies = seen.map(comment => moveOnPage(comment, beside, view));
  // The reduce hands the pages from one copy to the next inside one update; an update per copy
  // would break the single step of undo.
  app.doc.update(pages => copies.reduce((pages, copied) => addAnnotation(pages, pageId, copied), pages));
  // The first copy becomes the main selection and the rest go to `multi`, which is an empty set
  // after pasting one comment.
  const [first, ...others] = copies.map(({ id }) => id);
  endHiding(app);
  selectComment(app, { pageId, annotationId: first as string });
  app.set(commentsUi, { multi: new Set(others) });
}

/** One step of undo for all pages. */
export function stampAllPages(app: AppWindow, place: CommentSelection) {
  const stamp = findComment(app, place);
  const page = pageOf(app, place.pageId);
  const from = page && sheetOf(app, page);
  if (!stamp || !from || !mayComment(app)) return;
  return withOwnPictures(app, [stamp], ([stamp]) => {
    // The same place may name another kind of comment, for which nothing happens.
    if (stamp?.kind !== 'stamp') return;
    holdBinary(stamp);
    app.doc.update(pages =>
      changePages(pages, other => {
        // The stamp's own page gives `undefined`, so it does not get a second stamp, and neither
        // does a page without a sheet get one. Both sheets go to `copyStamp`, as pages may differ
        // in size.
        const to = other.id === page.id ? undefined : sheetOf(app, other);
        return to && { annotations: [...other.annotations, copyStamp(stamp, from, to)] };
      }),
    );
    const x = app.get(documentState).pages.length - 1;
    setStatus(app, t('Tampon reproduit sur les {x} autre(s) page(s) (Ctrl+Z pour annuler).', { x }));
  });
}
