// What turns, moves, copies and deletes pages of the document. Each is one step of undo.

import { duplicatePages, withOrdersOfCopies } from '../../../core/document/copyPage';
import { deletePages, movePages, type PageIds, type Pages, rotatePages } from '../../../core/document/pageList';
import { withZones, zonesOfCopies } from '../../../core/pages/pageZones';
import { t } from '../../i18n';
import { documentState, followNotice } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { formWidgets } from '../../state/forms/formWidgets';
import { blocked, setStatus } from '../../state/frame/status';
import { pagesUi } from '../../state/pages/pages';
import { selection, selectPages } from '../../state/selection';
import { sessionChoice } from '../../state/storage/sessionChoices';
import type { AppWindow } from '../../window/appWindow';

export const NO_PAGE_LEFT = t('Impossible de supprimer toutes les pages : un document garde au moins une page.');

export const SKIP_DELETE_QUESTION = 'skipPageDeleteConfirm';

/** From 0, in the order of the document. */
export const positionsOf = (app: AppWindow, ids: PageIds) =>
  app.get(documentState).pages.flatMap(({ id }, index) => (ids.has(id) ? index : []));

/** The numbers of pages as the user counts them. */
export const numbersOf = (app: AppWindow, ids: PageIds) => positionsOf(app, ids).map(index => index + 1);

/** For what is done on the thumbnails, where no command's rule guards it. */
function mayArrange(app: AppWindow) {
  if (app.get(blocked)) return false;
  const refusal = app.get(documentState).following
    ? followNotice
    : app.get(authorRights).assemblyDenied && t('L’auteur de ce document interdit de réorganiser ses pages.');
  if (refusal) setStatus(app, refusal);
  return !refusal;
}

export const rotateSelection = (app: AppWindow, degrees: number) =>
  app.doc.update(pages => rotatePages(pages, app.get(selection).pages, degrees));

/** Before the page at this position. False where the document doesn't allow it. */
export function moveSelectionTo(app: AppWindow, position: number) {
  if (!mayArrange(app)) return false;
  app.doc.update(pages => {
    const moved = movePages(pages, app.get(selection).pages, position);
    // Pages that are put back where they were change nothing.
    return moved.every((page, index) => page === pages[index]) ? pages : moved;
  });
  return true;
}

function copySelection(app: AppWindow, position?: number) {
  const { pages: before } = app.get(documentState);
  const { pages: chosen } = app.get(selection);
  const { pages, copies } = duplicatePages(before, chosen, position);
  if (copies.length === 0) return copies;
  const models = before.filter(({ id }) => chosen.has(id));
  app.doc.updateBoth(({ extras }) => ({
    pages,
    extras: withOrdersOfCopies(withZones(extras, zonesOfCopies(extras, models, copies)), models, copies),
  }));
  selectPages(app, copies);
  return copies;
}

/** Who copies a form's page to fill it in for someone else would replace the first answers. */
function sayCopied(app: AppWindow, done: string, copies: Pages) {
  const isForm = copies.some(page =>
    app
      .get(formWidgets)(page)
      ?.some(({ kind, readOnly }) => kind && !readOnly),
  );
  const sentence =
    isForm &&
    t(
      'Leurs champs partagent leurs réponses avec l’original : pour remplir un autre exemplaire, ajoutez le fichier avec « Combiner des PDF ».',
    );
  setStatus(app, sentence ? `${done} ${sentence}` : done);
}

export function duplicateSelection(app: AppWindow) {
  const copies = copySelection(app);
  const { length } = copies;
  if (length) sayCopied(app, t('{length} page(s) dupliquée(s).', { length }), copies);
}

export function copySelectionTo(app: AppWindow, position: number) {
  const copies = mayArrange(app) ? copySelection(app, position) : [];
  const { length } = copies;
  if (length) sayCopied(app, t('{length} page(s) copiée(s).', { length }), copies);
}

export function askDeletePages(app: AppWindow, ids: PageIds) {
  const { length } = positionsOf(app, ids);
  if (length === 0 || !mayArrange(app)) return;
  if (length === app.get(documentState).pages.length) return setStatus(app, NO_PAGE_LEFT);
  if (sessionChoice(SKIP_DELETE_QUESTION)) removePages(app, ids);
  else app.set(pagesUi, { deleting: ids });
}

/** The caller sees to it that a page stays. */
export function removePages(app: AppWindow, ids: PageIds) {
  const positions = positionsOf(app, ids);
  const [first] = positions;
  if (first === undefined) return;
  app.doc.update(pages => deletePages(pages, ids));
  const { length } = positions;
  setStatus(
    app,
    length === 1
      ? t('Page {x} supprimée (Ctrl+Z pour annuler).', { x: first + 1 })
      : t('{length} pages supprimées (Ctrl+Z pour annuler).', { length }),
  );
}
