import { isContinued } from '../../../core/advancedEditor/layout/continuation';
import { newPageId, type PageRef } from '../../../core/document/pageRef';
import { rangeText } from '../../../core/pages/combining/fileRange';
import type { CommandId } from '../../commands';
import { t } from '../../i18n';
import { additions, laidOutPages } from '../../state/advancedEditor/editorUi';
import { editorView } from '../../state/advancedEditor/editorView';
import { textFlow } from '../../state/advancedEditor/textFlow';
import { documentState } from '../../state/document/document';
import { loadBookmarks, loadedBookmarks } from '../../state/document/sourceLists';
import { advancedEditor } from '../../state/frame/frame';
import { setNotice, setStatus } from '../../state/frame/status';
import { finishTyping } from '../../state/typing/typing';
import { viewer } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { until } from '../../window/slices';
import { askConfirm, showMessage } from '../kit/dialogs/prompts';
import { holdInput, watchLetters } from './lateInput';
import { belowPage } from './layout/belowPage';
import { countContents } from './layout/countContents';
import { leavesNumbers, UNCOUNTED } from './layout/countOn';
import { followHeadings } from './layout/followHeadings';
import { writeOut } from './layout/laidOutPages';
import { partedFields } from './layout/partedFields';
import { partedNotes } from './layout/partedNotes';
import { withoutStruckHeadings } from './layout/struckHeadings';
import { whatWasWritten } from './layout/whatWasWritten';
import { returnToTyping } from './returnToTyping';
import { earlierLongTables, placeRows, rowsToPlace } from './tables/rowsOnward';

export function close(app: AppWindow) {
  app.get(textFlow).follower?.stop();
  app.set(advancedEditor, { editor: null, draft: null, closing: null });
  app.set(textFlow, textFlow.load());
}

/** Until it is known where all text stands, and what lies on it. Nothing when that is so already. */
function prepare(app: AppWindow): Promise<void> | undefined {
  finishTyping(app);
  const { follower, pages, coming } = app.get(textFlow);
  const settling = follower?.settle();
  const needsComments = pages.size > 0 && !app.get(documentState).commentsRead;
  const needsBookmarks = pages.size > 0 && !app.get(loadedBookmarks);
  const hasLongTables = rowsToPlace(app).length + app.get(earlierLongTables).length > 0;
  if (!coming && !settling && !needsComments && !needsBookmarks && !hasLongTables) return undefined;
  return (async () => {
    await coming;
    await settling;
    await placeRows(app);
    if (needsComments) await until(app, documentState, ({ commentsRead }) => commentsRead);
    if (needsBookmarks) await loadBookmarks(app);
    // What was placed may have moved more.
    await prepare(app);
  })();
}

/** What follows shows the place that one has been at in the editor. */
function placeOfView(app: AppWindow) {
  const spot = app.get(editorView).handle?.viewSpot();
  const pageId = spot && app.get(laidOutPages)[spot.index]?.id;
  return () => {
    const { pages } = app.get(documentState);
    const index = pages.findIndex(({ id }) => id === pageId);
    // Pages on which a text goes on get their names at the end.
    if (spot) viewer(app)?.showPage(index < 0 ? Math.min(spot.index, pages.length - 1) : index, spot.point, true);
  };
}

/** All in one change: one undo takes it back. Settles once the user has read what could not be done. */
function end(app: AppWindow): void | Promise<void> {
  const { beforeDraft, extras, pages: present } = app.get(documentState);
  if (!beforeDraft) return;
  const pages = app.get(writeOut)(present, newPageId);
  const written = whatWasWritten(beforeDraft.pages, present, pages, app.get(additions));
  const showPlace = placeOfView(app);
  const flow = app.get(textFlow);
  const isBared = ({ id }: PageRef) => !!(flow.arrivals.get(id) ?? flow.pages.get(id))?.onPage.bared?.size;
  const isUncounted =
    flow.areRowsUncounted || (pages.length > present.length && leavesNumbers(present, flow.sheets, flow.numbers));
  const isMiscounted = !!flow.contents && !countContents(pages, present, flow.contents).isSure;
  const [withNotes, withFields] = [partedNotes(app), partedFields(app)];
  const withLost = belowPage(app, beforeDraft.pages, pages);
  const isChanged = written !== null || extras !== beforeDraft.extras;
  const bookmarks = app.get(loadedBookmarks);
  const left = bookmarks && withoutStruckHeadings(app, bookmarks, beforeDraft.pages, pages);
  const outline = left && followHeadings(app, left, present, pages);
  const followed = outline && outline !== bookmarks ? { ...extras, outline } : extras;
  app.doc.endDraft(isChanged ? { pages, extras: followed } : beforeDraft);
  close(app);
  showPlace();
  const before = new Map(present.map(page => [page.id, page]));
  const numbersOf = (ids: ReadonlySet<string>) =>
    rangeText(
      pages.flatMap(({ id }, index) => (ids.has(id) ? index + 1 : [])),
      0,
    );
  const widened = pages.filter(page => isBared(page) || hidesWholeText(page, before.get(page.id)));
  if (widened.length)
    setNotice(
      app,
      t(
        'Caviardage : des mots marqués ont quitté leur zone avec la modification du texte. Tout leur paragraphe est maintenant marqué : p. {pages}.',
        { pages: numbersOf(new Set(widened.map(({ id }) => id))) },
      ),
    );
  else setStatus(app, written ?? t('Aucune modification dans l’éditeur avancé.'));
  if (!isUncounted && !isMiscounted && !withLost.size && !withNotes.size && !withFields.size) return undefined;
  return (async () => {
    // The status line would say at once that the document is saved.
    if (withLost.size)
      await showMessage({
        title: t('Texte hors de la page'),
        message: t(
          'Du texte dépasse le bas de la page et ne se lit plus : p. {pages}. Raccourcissez-le ou annulez (Ctrl+Z).',
          { pages: numbersOf(withLost) },
        ),
      });
    if (isUncounted) await showMessage({ title: t('Numéros de page'), message: UNCOUNTED });
    if (isMiscounted)
      await showMessage({
        title: t('Table des matières'),
        message: t(
          'Des titres ont changé de page, mais certains numéros de la table des matières n’ont pas pu suivre : vérifiez-les.',
        ),
      });
    if (withNotes.size)
      await showMessage({
        title: t('Notes de bas de page'),
        message: t(
          'Des notes de bas de page ne sont plus sur la page de leur appel : p. {pages}. Corrigez-les ou annulez (Ctrl+Z).',
          { pages: numbersOf(withNotes) },
        ),
      });
    if (withFields.size)
      await showMessage({
        title: t('Champs de formulaire'),
        message: t(
          'Des champs de formulaire ne peuvent pas suivre leur texte sur une autre page : p. {pages}. Vérifiez-les ou annulez (Ctrl+Z).',
          { pages: numbersOf(withFields) },
        ),
      });
  })();
}

/** Whether a mark on some words has become one on all of a text that has come from another page. */
function hidesWholeText({ objects, redactions }: PageRef, before?: PageRef) {
  const comers = objects.filter(object => isContinued(object) && !before?.objects.some(({ id }) => id === object.id));
  return redactions.some(zone => comers.some(({ rect }) => String(zone) === String(rect)));
}

/** At once, unless something has to be prepared. Fails where that can't be done: the editor stays, and all that was done in it. */
function shut(app: AppWindow, goesOn?: () => void): void | Promise<void> {
  const coming = prepare(app);
  if (!coming) return end(app);
  let hasStep = false;
  const closed = coming.then(() => {
    const { beforeDraft } = app.get(documentState);
    const reading = end(app);
    hasStep = !!beforeDraft && app.get(documentState).snapshot !== beforeDraft;
    return reading;
  });
  holdInput(
    app,
    closed.then(() => hasStep),
    goesOn,
  );
  return closed;
}

/** Ends the editor's work for a save that asks for the document. */
export function finishForSave(app: AppWindow): void | Promise<void> {
  const { closing } = app.get(advancedEditor);
  // Where it stays, one hears why.
  return closing ? closing.done.then(isClosed => (isClosed ? undefined : finishForSave(app))) : shut(app);
}

/** The document takes over all that was done, as one step. Then the command runs. */
export async function finish(app: AppWindow, then?: CommandId) {
  if (app.get(advancedEditor).closing) return void (then && app.command(then));
  const goesOn = then === 'save' ? returnToTyping(app) : undefined;
  const closed = shut(app, goesOn);
  if (app.get(advancedEditor).closing) {
    if (then) app.command(then);
    return void (await app.run(t('éditeur avancé'), async () => closed, { isBrief: true }));
  }
  if (closed) await closed;
  if (then) app.command(then);
  if (goesOn) watchLetters(app, goesOn);
}

/** All is again as it was when the editor was opened. */
export async function abandon(app: AppWindow) {
  finishTyping(app);
  await app.get(textFlow).coming;
  if (app.get(advancedEditor).closing) return;
  const { beforeDraft, snapshot } = app.get(documentState);
  const isSure =
    snapshot === beforeDraft ||
    (await askConfirm({
      title: t('Abandonner les modifications'),
      message: t('Abandonner les modifications faites dans l’éditeur avancé ?'),
      confirm: t('Abandonner'),
    }));
  if (!isSure) return;
  const showPlace = placeOfView(app);
  app.doc.endDraft();
  close(app);
  showPlace();
}
