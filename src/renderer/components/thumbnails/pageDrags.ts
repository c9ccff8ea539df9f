// What the drags of thumbnails do to the document. Between windows pages travel as a PDF, through the core.
import { deletePages } from '../../../core/document/pageList';
import { zonesFromNotes } from '../../../core/ocr/recognitionZones';
import { t } from '../../i18n';
import { baseName, documentState } from '../../state/document';
import { authorRights } from '../../state/protection';
import { setStatus } from '../../state/status';
import type { AppWindow } from '../../window/appWindow';
import { insertAdded, pagesOf } from '../pages/addFiles';
import { copySelectionTo, moveSelectionTo } from '../pages/arrangePages';
import type { PageDragListeners } from './usePageDrag';

/** The other document waits twice as long. */
const PATIENCE_MS = 30_000;

const assemblyDenied = (app: AppWindow) => app.get(authorRights).assemblyDenied;

const presentPages = (app: AppWindow, pageIds: readonly string[]) => {
  const ids = new Set(pageIds);
  return app.get(documentState).pages.filter(page => ids.has(page.id));
};

export function pageDragListeners(app: AppWindow): PageDragListeners {
  let building: AbortController | undefined;

  return {
    onDragOut(token, pageIds) {
      building = new AbortController();
      const title = app.get(baseName);
      const pages = presentPages(app, pageIds);
      const { recognitionZones: zones = {} } = app.get(documentState).extras;
      app.doc
        .build(pages, { title, isJoined: true, signal: building.signal })
        .then(({ bytes }) => app.platform.batch.pageClipPut(token, bytes))
        .catch(() => {}); // the other window says that they did not come
      return pages.some(({ id }) => zones[id]?.length) ? JSON.stringify(pages.map(({ id }) => zones[id] ?? [])) : '';
    },

    onMove(position) {
      building?.abort();
      moveSelectionTo(app, position);
    },
    onCopy(position) {
      building?.abort();
      copySelectionTo(app, position);
    },

    onDropForeign: (token, position, move, notes) =>
      void app.run(t('pages d’un autre document'), app => receivePages(app, token, position, move, notes)),

    onDragDone: (token, pageIds) =>
      void app.platform.batch.pageClipOutcome(token).then(
        outcome => outcome === 'move' && giveUpPages(app, pageIds),
        () => undefined, // the pages stay
      ),
  };
}

async function receivePages(app: AppWindow, token: string, position: number, move: boolean, notes: string) {
  if (assemblyDenied(app)) return setStatus(app, t('L’auteur de ce document interdit d’y ajouter des pages.'));
  setStatus(app, move ? t('Déplacement des pages glissées…') : t('Copie des pages glissées…'));
  const bytes = await app.platform.batch.pageClipGet(token);
  if (!bytes)
    return setStatus(app, t('Pages glissées non reçues (l’autre document les préparait encore) : réessayez.'));

  // They are protected as their document is. That one does not wait long for a password, and then keeps its pages.
  const since = performance.now();
  const found = await pagesOf(app, [{ name: t('Pages glissées'), bytes }]);
  if (!found) return;
  const { pages: added } = found;
  const moves = move && performance.now() - since < PATIENCE_MS;
  await insertAdded(app, added, () => position, zonesFromNotes(notes, added));
  await app.platform.batch.pageClipDone(token, moves).catch(() => {});
  const { length } = added;
  setStatus(
    app,
    moves
      ? t('{length} page(s) déplacée(s) depuis l’autre document.', { length })
      : t('{length} page(s) copiée(s) depuis l’autre document (Maj enfoncée au lâcher : déplacées).', { length }),
  );
}

function giveUpPages(app: AppWindow, pageIds: readonly string[]) {
  const { pages, following } = app.get(documentState);
  const { length } = presentPages(app, pageIds);
  if (length === 0) return;
  if (following || assemblyDenied(app))
    return setStatus(app, t('Pages copiées dans l’autre document : ce document ne permet pas de retirer ses pages.'));
  if (length === pages.length)
    return setStatus(app, t('Pages copiées dans l’autre document : un document garde au moins une page.'));
  app.doc.update(pages => deletePages(pages, new Set(pageIds)));
  setStatus(app, t('{length} page(s) déplacée(s) vers l’autre document (Ctrl+Z pour les remettre).', { length }));
}
