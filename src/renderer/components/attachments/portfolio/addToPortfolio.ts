// Files come into a folder of the portfolio, in one step of undo; the root's path is empty.

import { folderUnder } from '../../../../core/attachments/folders';
import { type Attachment, childPath, freeNames } from '../../../../core/document/attachment';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { changeAttachments } from '../../../state/attachments/attachments';
import { setStatus } from '../../../state/frame/status';
import { lookAgain } from '../../../state/redaction/redactionTraces';
import type { AppWindow } from '../../../window/appWindow';
import { listDiskFolder, readFromDisk } from '../../files/incoming/readFromDisk';
import { takesSaved } from '../../files/incoming/takesSaved';
import { unlockAttachments } from '../../files/passwords/unlockAttachments';
import { type GivenFile, newAttachment, pickAnyFiles, withoutTooLarge } from '../attachFiles';
import { mayAttach } from '../mayAttach';
import { pathText } from './cellText';
import { withFolder } from './portfolioActions';

export async function pickForPortfolio(app: AppWindow, folder: string) {
  const files = await pickAnyFiles(app, t('Fichiers à joindre au porte-documents'));
  if (files.length) await addFiles(app, files, folder);
}

/** Files of any type, from the desktop. */
export const dropInPortfolio = (app: AppWindow, dropped: readonly File[], folder: string) =>
  app.run(t('pièces jointes'), async app => addFiles(app, await app.platform.readDropped(dropped), folder));

/**
 * Picked and dropped files both end here. The list changes only after the right to attach, at
 * least one file within the size limit, and then the agreement of `takesSaved` and
 * `unlockAttachments`, each asked only if the one before agreed.
 */
async function addFiles(app: AppWindow, files: readonly GivenFile[], folder: string) {
  if (!mayAttach(app)) return;
  const added = withoutTooLarge(app, files).map(file => inFolder(file, folder));
  if (added.length === 0 || !(await takesSaved(app, files)) || !(await unlockAttachments(app))) return;
  await changeAttachments(app, list => withAdded(list, added));
  lookAgain(app);
  const where = folder ? t('dans « {folder} »', { folder: pathText(folder) }) : t('à la racine');
  const { length } = added;
  // Said only when all files came in: with one of three left out by `withoutTooLarge`, `length` is
  // 2 and the status stays as it is.
  if (length === files.length)
    setStatus(
      app,
      t('{length} fichier(s) ajouté(s) au porte-documents {where} : pensez à enregistrer le document.', {
        length,
        where,
      }),
    );
}

/**
 * At the root no `folder` is set, instead of an empty one: `withAdded` compares folders with
 * `===`, and files at the root must match each other.
 */
const inFolder = (file: GivenFile, folder: string): Attachment =>
  folder ? { ...newAttachment(file), folder } : newAttachment(file);

/** A name that is taken in its folder gets a number. */
function withAdded(list: readonly Attachment[], added: readonly Attachment[]): Attachment[] {
  // One namer for each folder, started from the names that the list has there and used again for
  // later files of the same batch. `devis.txt` may thus be in `Lot 1` and in `Lot 2` without a
  // number.
  const namers = new Map<string | undefined, (name: string) => string>();
  const named = added.map(file => {
    const { folder } = file;
    const namer =
      namers.get(folder) ?? freeNames(list.filter(other => other.folder === folder).map(({ name }) => name));
    namers.set(folder, namer);
    return { ...file, name: namer(file.name) };
  });
  return [...list, ...named];
}

/** A folder of the disk with its subfolders: all of it, or nothing. */
export const addDiskFolder = (app: AppWindow, folder: string) =>
  app.run(t('ajout d’un dossier'), async app => {
    if (!mayAttach(app)) return;
    const chosen = await app.platform.batch.pickFolder(
      t('Dossier à ajouter au porte-documents (avec ses sous-dossiers)'),
    );
    if (chosen === null) return;
    // The name of a drive is "E:", that of the whole disk "/".
    const name = fileName(chosen).replace(/[\\/:]+$/, '') || t('Dossier');
    const listed = await listDiskFolder(app, chosen, name);
    // Either step may give nothing, which ends the addition before the attachments are touched.
    const files = listed && (await readFromDisk(app, t('Lecture du dossier'), name, listed));
    if (!files || !(await takesSaved(app, files)) || !(await unlockAttachments(app))) return;
    // For `/Plans` added within `Lot 2` this is `Lot 2/Plans`. The file `/Plans/Étages/b.txt` has
    // `Étages` below the chosen folder and goes to `Lot 2/Plans/Étages`; `/Plans/a.txt` has
    // nothing below and goes to `Lot 2/Plans` itself.
    const top = childPath(folder, name);
    const added = files.map(file => {
      const below = folderUnder(chosen, file.location);
      return inFolder(file, below ? childPath(top, below) : top);
    });
    // The folder is handed over together with its files, so that one undo takes back both.
    await changeAttachments(app, list => withAdded(list, added), withFolder(top));
    lookAgain(app);
    setStatus(
      app,
      t(
        'Dossier « {name} » ajouté au porte-documents ({length} fichier(s)), rangé dans ses dossiers (norme PDF) : pensez à enregistrer.',
        { name, length: added.length },
      ),
    );
  });
