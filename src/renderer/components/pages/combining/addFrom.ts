// Where the files of the list come from.

import { subfoldersOf } from '../../../../core/build/combinedBookmarks';
import { IMPORT_EXTENSIONS } from '../../../../core/creation/fileKinds';
import { passes } from '../../../../shared/extensions';
import { pathKey } from '../../../../shared/pathKey';
import { t } from '../../../i18n';
import type { FolderFiles } from '../../../platform/batch';
import { documentState, documentTitle } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { IMPORT_FILTERS } from '../../files/incoming/importFilters';
import { insideDropped, listedIn, missingNote } from '../../files/list/addListed';
import type { NewFile } from './fileList';

export interface Added {
  files: readonly NewFile[];
  /** To be said with them. */
  message?: string;
}

const extensions = [...IMPORT_EXTENSIONS];
const takenAsSaved = t('Les documents modifiés sont pris dans leur version enregistrée.');

export async function pickFiles({ platform }: AppWindow): Promise<Added> {
  return { files: await platform.batch.pickFiles(t('Fichiers à combiner'), IMPORT_FILTERS) };
}

export async function pickFolder({ platform }: AppWindow, recursive: boolean): Promise<Added> {
  const title = recursive ? t('Dossier à combiner, avec ses sous-dossiers') : t('Dossier à combiner');
  const folder = await platform.batch.pickFolder(title);
  if (folder === null) return { files: [] };
  const found = await listedIn(platform, folder, extensions, recursive);
  return { files: recursive ? inSubfolders(found.files) : found.files, message: missingNote([found]) };
}

function inSubfolders<File extends { name: string; location: string }>(files: readonly File[]): NewFile[] {
  const folders = subfoldersOf(files.map(file => file.location));
  return files.map((file, index) => ({ ...file, ...(folders[index] && { folder: folders[index] }) }));
}

interface OpenChoice {
  /** They become a new document, which needs the one in front too. */
  isNew: boolean;
  /** Those that are in the list already aren't doubled. */
  listed: readonly { location?: string }[];
}

/** The documents of the other tabs and windows, as they are on disk. */
export async function openDocuments(app: AppWindow, { isNew, listed }: OpenChoice): Promise<Added> {
  const { file, dirty } = app.get(documentState);
  const here = isNew && file ? [{ title: app.get(documentTitle), location: file.location, dirty }] : [];
  const documents = [...here, ...(await app.platform.tabs.openDocuments())];
  const known = new Set(listed.map(({ location = '' }) => pathKey(location)));
  const saved = documents.flatMap(({ title: name, location, dirty: stale }) =>
    location ? { name, location, stale } : [],
  );
  const files = saved.filter(({ location }) => !known.has(pathKey(location)));
  const skipped = documents.length - saved.length;
  if (documents.length === 0) return { files, message: t('Aucun autre document ouvert.') };
  const message = [
    skipped && t('{skipped} document(s) jamais enregistré(s) ignoré(s) : enregistrez-les d’abord.', { skipped }),
    files.some(({ stale }) => stale) && takenAsSaved,
  ];
  return { files, message: message.filter(Boolean).join(' ') };
}

/** Says which of them are open with unsaved changes, here or elsewhere: these are not taken. */
export async function withStale(app: AppWindow, { files, message }: Added): Promise<Added> {
  const { file, dirty } = app.get(documentState);
  const open = [{ location: file?.location, dirty }, ...(await app.platform.tabs.openDocuments())];
  const changed = new Set(open.flatMap(({ location, dirty }) => (location && dirty ? pathKey(location) : [])));
  const marked = files.map(file =>
    file.location && changed.has(pathKey(file.location)) ? { ...file, stale: true } : file,
  );
  return { files: marked, message: message || (marked.some(({ stale }) => stale) ? takenAsSaved : '') };
}

/** A folder gives all its files. Those that lie on disk are read only when their turn comes. */
export async function takeDropped({ platform }: AppWindow, dropped: readonly File[]): Promise<Added> {
  const files: NewFile[] = [];
  const folders: FolderFiles[] = [];
  const others: string[] = [];
  for (const file of dropped) {
    const location = platform.pathOfDropped(file);
    if (!passes(file.name, { extensions })) {
      const inside = await insideDropped(platform, file, extensions);
      if (inside) {
        folders.push(inside);
        files.push(...inSubfolders(inside.files));
      } else others.push(file.name);
    } else if (location) files.push({ name: file.name, location });
    else files.push(...(await platform.filesFromDrop([file])).map(file => ({ name: file.name, file })));
  }
  return { files, message: missingNote(folders, others) };
}
