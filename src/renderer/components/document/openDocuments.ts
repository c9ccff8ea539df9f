import type { DocumentToOpen } from '../../../bridge/documents';
import { t } from '../../i18n';
import { describeLoadError, isPasswordError } from '../../pdf/describeLoadError';
import { noteDocumentFacts } from '../../pdf/noteDocumentFacts';
import { loadAccessibility } from '../../state/accessibility';
import { documentState, documentTitle, hasDoc } from '../../state/document';
import { deselectEverything } from '../../state/selection';
import { setStatus } from '../../state/status';
import { loadOpenMode } from '../../state/tabs';
import { viewPosition, viewSettings } from '../../state/viewer';
import type { AppWindow } from '../../window/appWindow';
import { isProvided } from '../../window/dispatch';
import { defineSlice } from '../../window/slices';
import { announcement } from './Announcement';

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
  if (elsewhere.length) await app.platform.tabs.open(elsewhere, loadOpenMode()).catch(error => notRead(app, error));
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
  tellOfOpening(app);
}

function tellOfOpening(app: AppWindow) {
  const title = app.get(documentTitle);
  const { pages, sources } = app.get(documentState);
  const { length } = pages;
  setStatus(
    app,
    sources[0]?.hasXfa && isProvided(app, 'xfaForm')
      ? t('Ce document contient un formulaire XFA : Formulaires › Formulaire XFA pour l’afficher et le remplir.')
      : t('Ouvert : {name}', { name: title }),
  );
  const text =
    length > 1
      ? t('Document {title} ouvert : {length} pages.', { title, length })
      : t('Document {title} ouvert : 1 page.', { title });
  if (length > 0 && loadAccessibility().announce) app.set(announcement, { text });
  for (const source of sources) void noteDocumentFacts(source);
}
