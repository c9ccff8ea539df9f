import type { Annotation } from '../../../../core/comments/annotation';
import { copyComment, copyStamp, moveOnPage } from '../../../../core/comments/copyComment';
import { changePages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { t } from '../../../i18n';
import { addComment, findComment, holdBinary, mayComment, removeComment, selectComment } from '../../../state/comments';
import { documentState, sourceLookup } from '../../../state/document';
import type { CommentSelection } from '../../../state/selection';
import { setStatus } from '../../../state/status';
import type { AppWindow } from '../../../window/appWindow';
import { commentClipboard } from './commentClipboard';

/** In points, to the right and down: beside the model, which it would hide. */
const BESIDE = 12;

function sheetOf(app: AppWindow, { sourceId, pageIndex, rotation }: PageRef) {
  const size = app.get(sourceLookup)(sourceId)?.sizes[pageIndex];
  return size && { size, rotation };
}

const pageOf = (app: AppWindow, pageId: string) => app.get(documentState).pages.find(({ id }) => id === pageId);

export function copy(app: AppWindow, comment: Annotation) {
  holdBinary(comment);
  app.set(commentClipboard, { comment });
  setStatus(app, t('Commentaire copié : Ctrl+V (ou clic droit › Coller) sur la page voulue.'));
}

export function cut(app: AppWindow, place: CommentSelection) {
  const comment = findComment(app, place);
  if (!comment || !removeComment(app, place)) return;
  holdBinary(comment);
  app.set(commentClipboard, { comment });
  setStatus(app, t('Commentaire coupé : Ctrl+V (ou clic droit › Coller) sur la page voulue.'));
}

export function paste(app: AppWindow, pageId: string) {
  const { comment } = app.get(commentClipboard);
  const page = pageOf(app, pageId);
  const sheet = page && sheetOf(app, page);
  if (!comment || !sheet || !mayComment(app)) return;
  const isBeside = page.annotations.some(({ id }) => id === comment.id);
  const copied = moveOnPage(copyComment(comment), isBeside ? [BESIDE, -BESIDE] : [0, 0], sheet.size.view);
  addComment(app, pageId, copied);
  selectComment(app, { pageId, annotationId: copied.id });
}

/** One step of undo for all pages. */
export function stampAllPages(app: AppWindow, place: CommentSelection) {
  const stamp = findComment(app, place);
  const page = pageOf(app, place.pageId);
  const from = page && sheetOf(app, page);
  if (stamp?.kind !== 'stamp' || !from || !mayComment(app)) return;
  holdBinary(stamp);
  app.doc.update(pages =>
    changePages(pages, other => {
      const to = other.id === page.id ? undefined : sheetOf(app, other);
      return to && { annotations: [...other.annotations, copyStamp(stamp, from, to)] };
    }),
  );
  const x = app.get(documentState).pages.length - 1;
  setStatus(app, t('Tampon reproduit sur les {x} autre(s) page(s) (Ctrl+Z pour annuler).', { x }));
}
