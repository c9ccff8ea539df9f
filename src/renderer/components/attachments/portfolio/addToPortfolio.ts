// Files come into a folder of the portfolio, in one step of undo; the root's path is empty.
import { MOST_LISTED } from '../../../../bridge/folders';
import { type Attachment, childPath, freeNames } from '../../../../core/attachments/attachment';
import { folderUnder } from '../../../../core/attachments/folders';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { changeAttachments } from '../../../state/attachments/attachments';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { tellTooLarge } from '../../files/incoming/tooLarge';
import { unlockAttachments } from '../../files/passwords/unlockAttachments';
import { askConfirm } from '../../kit/prompts';
import { type GivenFile, newAttachment, pickAnyFiles, withoutTooLarge } from '../attachFiles';
import { mayAttach } from '../mayAttach';
import { pathText } from './cellText';
import { withFolder } from './portfolioActions';

/** All files of a folder of the disk, in bytes: they are held in memory. */
const LARGEST_FOLDER = 1024 ** 3;

export async function pickForPortfolio(app: AppWindow, folder: string) {
  const files = await pickAnyFiles(app, t('Fichiers à joindre au porte-documents'));
  if (files.length) await addFiles(app, files, folder);
}

/** Files of any type, from the desktop. */
export const dropInPortfolio = (app: AppWindow, dropped: readonly File[], folder: string) =>
  app.run(t('pièces jointes'), async app => addFiles(app, await app.platform.readDropped(dropped), folder));

async function addFiles(app: AppWindow, files: readonly GivenFile[], folder: string) {
  if (!mayAttach(app)) return;
  const added = withoutTooLarge(app, files).map(file => inFolder(file, folder));
  if (added.length === 0 || !(await unlockAttachments(app))) return;
  await changeAttachments(app, list => withAdded(list, added));
  const where = folder ? t('dans « {folder} »', { folder: pathText(folder) }) : t('à la racine');
  const { length } = added;
  if (length === files.length)
    setStatus(
      app,
      t('{length} fichier(s) ajouté(s) au porte-documents {where} : pensez à enregistrer le document.', {
        length,
        where,
      }),
    );
}

const inFolder = (file: GivenFile, folder: string): Attachment =>
  folder ? { ...newAttachment(file), folder } : newAttachment(file);

/** A name that is taken in its folder gets a number. */
function withAdded(list: readonly Attachment[], added: readonly Attachment[]): Attachment[] {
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
    const { batch, readFile } = app.platform;
    const chosen = await batch.pickFolder(t('Dossier à ajouter au porte-documents (avec ses sous-dossiers)'));
    if (chosen === null) return;
    // That of a drive is "E:", that of the whole disk "/".
    const name = fileName(chosen).replace(/[\\/:]+$/, '') || t('Dossier');
    const listed = await batch.listFolder(chosen, ['*'], true);
    if (listed.length >= MOST_LISTED && !(await acceptsFirst(name))) return;

    const top = childPath(folder, name);
    const step = app.track(t('Lecture du dossier'));
    const files: { file: GivenFile; folder: string }[] = [];
    let size = 0;
    for (const [index, { location }] of listed.entries()) {
      step(index, listed.length);
      const file = await readFile(location);
      size += file.bytes.length;
      if (size > LARGEST_FOLDER) return tellTooLarge(app, name, size, LARGEST_FOLDER);
      if (withoutTooLarge(app, [file]).length === 0) return;
      const below = folderUnder(chosen, location);
      files.push({ file, folder: below ? childPath(top, below) : top });
    }
    app.signal.throwIfAborted();
    if (!(await unlockAttachments(app))) return;
    const added = files.map(({ file, folder }) => inFolder(file, folder));
    await changeAttachments(app, list => withAdded(list, added), withFolder(top));
    setStatus(
      app,
      t(
        'Dossier « {name} » ajouté au porte-documents ({length} fichier(s)), rangé dans ses dossiers (norme PDF) : pensez à enregistrer.',
        { name, length: added.length },
      ),
    );
  });

const acceptsFirst = (name: string) =>
  askConfirm({
    title: t('Dossier très volumineux'),
    message: t(
      'Le dossier « {name} » contient au moins {n} fichiers. Seuls les {n} premiers peuvent être ajoutés : les suivants resteraient de côté.',
      { name, n: MOST_LISTED },
    ),
    confirm: t('Ajouter les premiers'),
  });
