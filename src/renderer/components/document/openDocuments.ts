import type { DocumentToOpen } from '../../../bridge/documents';
import { looksCertificateEncrypted } from '../../../core/protection/looksCertificateEncrypted';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/describeLoadError';
import type { DocumentFile } from '../../pdf/source';
import { documentState, hasDoc } from '../../state/document';
import { backstage } from '../../state/frame';
import { askPassword, passwordState } from '../../state/passwordPrompt';
import { rightsDialog } from '../../state/protection';
import { remember } from '../../state/recents';
import { deselectEverything } from '../../state/selection';
import { loadOpenMode } from '../../state/tabs';
import { placedGuides } from '../../state/viewAids';
import type { AppWindow } from '../../window/appWindow';
import { notRead } from '../../window/pick';
import { defineSlice, derive } from '../../window/slices';
import { askConfirm } from '../kit/prompts';
import { adoptRecovered } from '../recovery/autoSave';
import { applyOpeningView } from './openingView';
import { tellOfOpening } from './tellOfOpening';

/** A second document that comes while the first is still being read must not open here too. */
const opening = defineSlice({ here: false });

/** It is another once a document has been opened here, and the window is ready for it. */
export const lastOpening = defineSlice({ edition: 0 });

/** The tab is not free, though it may show nothing yet. */
export const awaitsDocument = derive(
  ({ get }) => [get(opening).here, get(passwordState).prompt, get(documentState).following],
  (...reasons) => reasons.some(Boolean),
);

const isTaken = (app: AppWindow) => app.get(hasDoc) || app.get(awaitsDocument);

/** The first opens in this tab if that is free, and all others in tabs of their own. None ever replaces another. */
export async function openDocuments(app: AppWindow, documents: readonly DocumentToOpen[]) {
  const elsewhere = documents.filter(files => files.length > 0);
  const first = isTaken(app) ? undefined : elsewhere.shift();
  if (first) await openHere(app, first);
  if (elsewhere.length === 0) return;
  app.set(backstage, { shown: null });
  await app.platform.tabs.open(elsewhere, loadOpenMode()).catch(error => notRead(app, error));
}

/** Opens files as one document: beside the one that is shown, or with `here` in its place. */
export async function openFiles(app: AppWindow, files: DocumentToOpen, here = false) {
  if (!here || app.get(documentState).following) return openDocuments(app, [files]);
  if (files.length > 0 && (await mayAbandon(app))) await openHere(app, files);
}

const mayAbandon = async (app: AppWindow) =>
  !app.get(documentState).dirty ||
  askConfirm({
    title: t('Modifications non enregistrées'),
    message: t('Abandonner les modifications non enregistrées ?'),
    confirm: t('Abandonner'),
  });

/** Whatever was to be asked about the document that is shown has been asked. After a failure that one stays. */
async function openHere(app: AppWindow, files: readonly DocumentFile[]) {
  const only = files.length === 1 ? files[0] : undefined;
  const { edition } = app.get(documentState);
  app.set(opening, { here: true });
  try {
    await app.run(t('ouverture'), async inner => {
      try {
        await inner.doc.open(files);
      } catch (error) {
        if (askPassword(app, error, files, completed => openHere(app, completed))) return;
        throw notOpened(error, files);
      }
      clearWindow(app);
      applyOpeningView(app, only?.startPage);
      if (only?.recovery) await adoptRecovered(app, only.recovery);
      if (only) remember(app, only.name, only.location);
      app.set(rightsDialog, { source: app.get(documentState).sources.find(source => source.readOnly) ?? null });
      tellOfOpening(app, files);
      app.set(lastOpening, { edition: app.get(documentState).edition });
    });
  } finally {
    app.set(opening, { here: false });
  }
  if (only?.print && app.get(documentState).edition !== edition) app.command('print');
}

/** Of all that belonged to the document before. */
export function clearWindow(app: AppWindow) {
  deselectEverything(app);
  app.set(placedGuides, { guides: [] });
  app.set(backstage, { shown: null });
}

/** The failure of `app.doc`, in a sentence that names the file. */
export function notOpened(cause: unknown, files: readonly DocumentFile[]) {
  const file = files[Object(cause).fileIndex];
  if (!file) return cause;
  const { name, bytes } = file;
  const sentence = looksCertificateEncrypted(bytes)
    ? t('« {name} » est chiffré par certificat, ce que cette version ne sait pas encore ouvrir.', { name })
    : t('« {name} » ne peut pas être ouvert : {error}', { name, error: describeLoadError(cause) });
  return new Error(sentence, { cause });
}
