import type { ChosenFile } from '../../../../core/envelopes/chosenFiles';
import { subfoldersOf } from '../../../../core/pages/combining/combinedBookmarks';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import type { ActionWindow } from '../../../window/appWindow';
import { listDiskFolder, readFromDisk } from '../../files/incoming/readFromDisk';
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
  return read?.map(asPiece);
}

/** All files of a folder, each with its subfolder. */
async function pickFolderPieces(app: ActionWindow) {
  const chosen = await app.platform.batch.pickFolder(
    t('Dossier à ajouter au porte-documents (avec ses sous-dossiers)'),
  );
  if (chosen === null) return [];
  const listed = await listDiskFolder(app, chosen, fileName(chosen));
  const read = listed && (await readFromDisk(app, t('Lecture du dossier'), fileName(chosen), listed));
  const folders = subfoldersOf(read?.map(({ location }) => location) ?? []);
  return read?.map((file, at) => ({ ...asPiece(file), ...(folders[at] && { folder: folders[at] }) }));
}

/** Mail programs hand over files that lie on no disk. */
async function droppedPieces(app: ActionWindow, dropped: readonly File[]) {
  const heavy = dropped.find(({ size }) => size > LARGEST_FILE);
  if (heavy) {
    tellTooLarge(app, heavy.name, heavy.size);
    return undefined;
  }
  return (await app.platform.readDropped(dropped)).map(asPiece);
}

const asPiece = ({ name, location, bytes }: Pick<ChosenFile, 'name' | 'location' | 'bytes'>): ChosenFile => ({
  id: crypto.randomUUID(),
  name,
  location,
  bytes,
});
