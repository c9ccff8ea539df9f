// Pages that come from other windows, and leave for them.
import { deletePages } from '../../../core/document/pageList';
import { zonesFromNotes } from '../../../core/ocr/recognitionZones';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { setStatus } from '../../state/frame/status';
import { learnRemoved } from '../../state/redaction/redactionTraces';
import type { AppWindow } from '../../window/appWindow';
import { insertAdded, pagesOf } from '../files/incoming/addFiles';
import { tellCreated } from '../files/incoming/finishCreated';

/** The other document waits twice as long. */
const PATIENCE_MS = 30_000;

const assemblyDenied = (app: AppWindow) => app.get(authorRights).assemblyDenied;

export async function receivePages(app: AppWindow, token: string, position: number, move: boolean, notes: string) {
  if (assemblyDenied(app)) return setStatus(app, t('L’auteur de ce document interdit d’y ajouter des pages.'));
  setStatus(app, move ? t('Déplacement des pages glissées…') : t('Copie des pages glissées…'));
  const bytes = await app.platform.batch.pageClipGet(token);
  if (!bytes)
    return setStatus(app, t('Pages glissées non reçues (l’autre document les préparait encore) : réessayez.'));

  // The pages are protected as their document is. That one does not wait long for a password, and then keeps its pages.
  const since = performance.now();
  const found = await pagesOf(app, [{ name: t('Pages glissées'), bytes }]);
  if (!found) return;
  const { pages: added, unlocked } = found;
  const moves = move && performance.now() - since < PATIENCE_MS;
  await insertAdded(app, added, () => position, { recognitionZones: zonesFromNotes(notes, added) });
  learnRemoved(app, await app.platform.batch.pageClipRedacted(token).catch(() => []));
  await app.platform.batch.pageClipDone(token, moves).catch(() => {});
  const { length } = added;
  tellCreated(
    app,
    moves
      ? t('{length} page(s) déplacée(s) depuis l’autre document.', { length })
      : t('{length} page(s) copiée(s) depuis l’autre document (Maj enfoncée au lâcher : déplacées).', { length }),
    unlocked,
  );
}

export function giveUpPages(app: AppWindow, pageIds: readonly string[]) {
  const { pages, following } = app.get(documentState);
  const ids = new Set(pageIds);
  const { length } = pages.filter(({ id }) => ids.has(id));
  if (length === 0) return;
  if (following || assemblyDenied(app))
    return setStatus(app, t('Pages copiées dans l’autre document : ce document ne permet pas de retirer ses pages.'));
  if (length === pages.length)
    return setStatus(app, t('Pages copiées dans l’autre document : un document garde au moins une page.'));
  app.doc.update(pages => deletePages(pages, ids));
  setStatus(app, t('{length} page(s) déplacée(s) vers l’autre document (Ctrl+Z pour les remettre).', { length }));
}
