import { MOST_LISTED } from '../../../../bridge/folders';
import { t } from '../../../i18n';
import type { FileReference } from '../../../platform/batch';
import type { ActionWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';
import { LARGEST_FILE, tellTooLarge } from './tooLarge';

/** All that is read at once, in bytes: it is held in memory. */
const MOST_BYTES = 1024 ** 3;

/**
 * Files of any type, one after the other: all of them, or nothing when they are too large, which the user is told. `name`
 * is what he has chosen.
 */
export async function readFromDisk(app: ActionWindow, label: string, name: string, files: readonly FileReference[]) {
  const step = app.track(label);
  const read = [];
  let size = 0;
  for (const [index, { location }] of files.entries()) {
    step(index, files.length);
    const file = await app.platform.readFile(location);
    const { length } = file.bytes;
    size += length;
    if (length > LARGEST_FILE) return tellTooLarge(app, file.name, length);
    if (size > MOST_BYTES) return tellTooLarge(app, name, size, MOST_BYTES);
    read.push({ ...file, location });
  }
  app.signal.throwIfAborted();
  return read;
}

/**
 * The files of a folder and of its subfolders. Nothing when there are too many, and the user doesn't want the first
 * alone.
 */
export async function listDiskFolder({ platform }: ActionWindow, folder: string, name: string) {
  const listed = await platform.batch.listFolder(folder, ['*'], true);
  return listed.length < MOST_LISTED || (await acceptsFirst(name)) ? listed : undefined;
}

const acceptsFirst = (name: string) =>
  askConfirm({
    title: t('Dossier très volumineux'),
    message: t(
      'Le dossier « {name} » contient au moins {n} fichiers. Seuls les {n} premiers peuvent être ajoutés : les suivants resteraient de côté.',
      { name, n: MOST_LISTED },
    ),
    confirm: t('Ajouter les premiers'),
  });
