/*
 * Opens another PDF in the window, after an offer to save what is unsaved. Stepping to a neighbour
 * lists the PDFs of the current folder, finds the current document among them and reads the one
 * beside it. The file that was read then takes the same path as any other, so the question about
 * unsaved changes comes after a successful read.
 */
import type { PlatformFile } from '../../../bridge/documents';
import { fileName, folderOf } from '../../../shared/fileName';
import { samePath } from '../../../shared/recentFolders';
import { t } from '../../i18n';
import { prepareOpening } from '../../pdf/opening/openSource';
import { documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import { hasUnsaved } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import { openFiles, tellNotOpened } from '../files/opening/openDocuments';
import { save } from '../files/saving/save';
import { askConfirm } from '../kit/dialogs/prompts';

/** Offers to save first. What stays unsaved is only abandoned after a question of its own. */
export async function openInPlace(app: AppWindow, file: PlatformFile) {
  const { name } = file;
  const wantsSave =
    app.get(hasUnsaved) &&
    (await askConfirm({
      title: t('Modifications non enregistrées'),
      message: [
        t('Le document a des modifications non enregistrées.'),
        t('Les enregistrer avant d’ouvrir « {name} » ?', { name }),
      ].join('\n\n'),
      confirm: t('Enregistrer'),
      cancel: t('Ne pas enregistrer'),
    }));
  // Declining to save goes on to the opening. A save that was asked for and did not succeed stops
  // here, and the document stays open with its changes.
  if (wantsSave && !(await save(app, 'save', { closes: true }))) return;
  await openFiles(app, [file], true);
}

/** Opens the PDF before or after this one in its folder. */
export async function siblingFile(app: AppWindow, step: 1 | -1) {
  const location = app.get(documentState).file?.location;
  if (!location) return setStatus(app, t('Ce document n’est pas enregistré dans un dossier.'));
  // While the file is looked for and read.
  prepareOpening();
  const files = await app.platform.batch.listFolder(folderOf(location), ['pdf']).catch(() => []);
  const names = files.map(({ name }) => name);
  const own = fileName(location);
  // An exact name wins, since a name that samePath merely takes as equal could come earlier in the
  // list.
  const index = names.includes(own) ? names.indexOf(own) : names.findIndex(name => samePath(name, own));
  // Without the test on index, -1 with step 1 would give files[0], a file that is no neighbour.
  const target = index >= 0 && files[index + step];
  if (!target)
    return setStatus(app, step < 0 ? t('C’est le premier PDF du dossier.') : t('C’est le dernier PDF du dossier.'));
  await app.platform.readFile(target.location).then(
    file => openInPlace(app, file),
    error => tellNotOpened(app, error),
  );
}
