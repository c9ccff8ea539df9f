import type { DocumentToOpen } from '../../../bridge/documents';
import { t } from '../../i18n';
import { describeLoadError, isPasswordError } from '../../pdf/describeLoadError';
import { documentState, documentTitle, hasDoc } from '../../state/document';
import { deselectEverything } from '../../state/selection';
import { setStatus } from '../../state/status';
import { viewPosition, viewSettings } from '../../state/viewer';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

/** A second document that comes while the first is still being read must not open here too. */
const opening = defineSlice({ here: false });

/** The first opens in this tab if that is free, and all others in tabs of their own. None ever replaces another. */
export async function openDocuments(app: AppWindow, documents: readonly DocumentToOpen[]) {
  const elsewhere = documents.filter(files => files.length > 0);
  const isTaken = app.get(hasDoc) || app.get(opening).here || app.get(documentState).following;
  const first = isTaken ? undefined : elsewhere.shift();
  if (first) {
    app.set(opening, { here: true });
    await app.run(t('ouverture'), app => openHere(app, first));
    app.set(opening, { here: false });
  }
  if (elsewhere.length) await app.platform.tabs.open(elsewhere, 'tabs').catch(error => notRead(app, error));
}

export const notRead = (app: AppWindow, error: unknown) =>
  setStatus(app, t('Fichier non ouvert : {describeLoadError}', { describeLoadError: describeLoadError(error) }));

async function openHere(app: AppWindow, files: DocumentToOpen) {
  await app.doc.open(files).catch(cause => {
    const name = files[cause.fileIndex]?.name ?? '';
    const sentence = isPasswordError(cause)
      ? t('« {name} » est protégé par un mot de passe, que cette version ne sait pas encore demander.', { name })
      : t('« {name} » ne peut pas être ouvert : {error}', { name, error: describeLoadError(cause) });
    throw new Error(sentence, { cause });
  });
  deselectEverything(app);
  app.set(viewPosition, { current: 0 });
  app.set(viewSettings, { zoom: { mode: 'page' } });
  setStatus(app, t('Ouvert : {name}', { name: app.get(documentTitle) }));
}
