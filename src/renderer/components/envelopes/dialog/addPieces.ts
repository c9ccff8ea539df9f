/*
 * Turns what the user picks or drops into pieces for the envelope: files with an id, their bytes
 * and a note of whether they are locked. The three ways in, files, a folder and a drop, all end in
 * asPiece, and a dropped folder takes the same path as a chosen one. Undefined means that the
 * whole addition is given up, while an empty list means that there was nothing to add.
 */
import { subfoldersOf } from '../../../../core/build/combinedBookmarks';
import type { ChosenFile } from '../../../../core/envelopes/chosenFiles';
import { fileName, isNamedPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { encryptionOf } from '../../../pdf/opening/readSource';
import type { ActionWindow } from '../../../window/appWindow';
import { listDiskFolder, readFromDisk } from '../../files/incoming/readFromDisk';
import { mayBeEncrypted } from '../../files/incoming/takeable';
import { LARGEST_FILE, tellTooLarge } from '../../files/incoming/tooLarge';

/** What the user chooses in a dialog, or has dropped. */
export type PieceSource = 'files' | 'folder' | readonly File[];

/** Files of any type. Nothing when they are too large, which the user is told. */
export function piecesFrom(app: ActionWindow, from: PieceSource): Promise<ChosenFile[] | undefined> {
  if (from === 'files') return pickPieces(app);
  return from === 'folder' ? pickFolderPieces(app) : droppedPieces(app, from);
}

async function pickPieces(app: ActionWindow) {
  const filters = [{ name: t('Tous les fichiers'), extensions: ['*'] }];
  const chosen = await app.platform.batch.pickFiles(t('Pièces de l’enveloppe'), filters);
  const read = await readFromDisk(app, t('Lecture des fichiers'), t('Pièces de l’enveloppe'), chosen);
  return read ? Promise.all(read.map(asPiece)) : undefined;
}

/** All files of a folder, each with its subfolder. */
async function pickFolderPieces(app: ActionWindow) {
  const chosen = await app.platform.batch.pickFolder(
    t('Dossier à ajouter au porte-documents (avec ses sous-dossiers)'),
  );
  // A cancelled folder choice is no failure, so it gives an empty list.
  return chosen === null ? [] : folderPieces(app, chosen);
}

/**
 * Order matters: `folders`, `read` and `pieces` are matched by position, and Promise.all keeps it.
 * A file directly in the chosen folder gets no `folder` key, one in 2025/Mars gets that path. If
 * listing or reading is given up, undefined runs through to the end.
 */
async function folderPieces(app: ActionWindow, chosen: string) {
  const listed = await listDiskFolder(app, chosen, fileName(chosen));
  const read = listed && (await readFromDisk(app, t('Lecture du dossier'), fileName(chosen), listed));
  const folders = subfoldersOf(read?.map(({ location }) => location) ?? []);
  const pieces = read && (await Promise.all(read.map(asPiece)));
  return pieces?.map((piece, at) => ({ ...piece, ...(folders[at] && { folder: folders[at] }) }));
}

async function droppedPieces(app: ActionWindow, dropped: readonly File[]) {
  // Checked before anything is read, so one heavy file turns down the whole drop. A file of
  // exactly the limit passes.
  const heavy = dropped.find(({ size }) => size > LARGEST_FILE);
  if (heavy) {
    tellTooLarge(app, heavy.name, heavy.size);
    return undefined;
  }
  const pieces: ChosenFile[] = [];
  // One after the other, which keeps the order of the drop.
  for (const file of dropped) {
    const location = app.platform.pathOfDropped(file);
    // An empty type is not enough, as files with an unknown extension have none either. Only then
    // is the disk asked whether the path can be listed.
    const isFolder = !!location && !file.type && (await isListed(app, location));
    const added = isFolder
      ? await folderPieces(app, location)
      : await Promise.all((await app.platform.readDropped([file])).map(asPiece));
    // Giving up on one folder also discards the pieces gathered before it.
    if (!added) return undefined;
    pieces.push(...added);
  }
  return pieces;
}

/** A folder is dropped as an empty file without a type. */
const isListed = ({ platform }: ActionWindow, location: string) =>
  platform.batch.listFolder(location, ['*']).then(
    () => true,
    () => false,
  );

/**
 * The tests for a lock run from cheap to costly and stop at the first no, so a file not named as a
 * PDF is not parsed. The random id keeps the same file, added twice, as two pieces.
 */
const asPiece = async ({ name, location, bytes }: Pick<ChosenFile, 'name' | 'location' | 'bytes'>) => ({
  id: crypto.randomUUID(),
  name,
  location,
  bytes,
  isLocked: isNamedPdf({ name }) && (await mayBeEncrypted(bytes)) && !!(await encryptionOf(bytes, createPauses())),
});
