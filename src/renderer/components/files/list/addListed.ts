// Where the files of a list come from.
import { MOST_LISTED } from '../../../../bridge/folders';
import { passes } from '../../../../shared/extensions';
import { fileName } from '../../../../shared/fileName';
import { someNames } from '../../../../shared/someNames';
import { t } from '../../../i18n';
import type { FolderFiles } from '../../../platform/batch';
import type { ListedFile } from '../../../state/batch/fileList';
import { openInTabs } from '../../../state/batch/openInTabs';
import type { AppWindow } from '../../../window/appWindow';

export interface Added {
  files: readonly ListedFile[];
  /** To be said with them. */
  message?: string;
}

type Extensions = readonly string[];
const MAILS = ['eml', 'msg'];

interface InFolder extends FolderFiles {
  /** Names of mails that are left out, though letters and tables are taken. */
  mails?: readonly string[];
  /** Names of files that can't be taken either. */
  others?: readonly string[];
}

export async function pickListedFolder(
  { platform }: AppWindow,
  title: string,
  extensions: Extensions,
  recursive: boolean,
): Promise<Added> {
  const folder = await platform.batch.pickFolder(title);
  if (folder === null) return { files: [] };
  const found = await listedIn(platform, folder, extensions, recursive);
  return { files: found.files, message: missingNote([found]) };
}

export const listedIn = (
  { batch }: AppWindow['platform'],
  folder: string,
  extensions: Extensions,
  recursive: boolean,
): Promise<InFolder> =>
  withOthers(extensions, async wanted =>
    recursive ? batch.listTree(folder, wanted) : { files: await batch.listFolder(folder, wanted), unread: [] },
  );

/** Whoever has letters taken expects all of the folder. It is listed once, unless others could take their place. */
async function withOthers(
  extensions: Extensions,
  list: (extensions: string[]) => Promise<FolderFiles>,
): Promise<InFolder> {
  if (!extensions.includes('docx')) return list([...extensions]);
  const { files: all, unread } = await list(['*']);
  const isTaken = ({ name }: ListedFile) => passes(name, { extensions });
  const isMail = ({ name }: ListedFile) => passes(name, { extensions: MAILS });
  const names = (files: FolderFiles['files']) => files.map(({ name }) => name);
  if (all.length === MOST_LISTED) {
    const mails = extensions.includes('eml') ? [] : names((await list(MAILS)).files);
    return { ...(await list([...extensions])), mails };
  }
  const left = all.filter(file => !isTaken(file));
  return {
    files: all.filter(isTaken),
    unread,
    mails: names(left.filter(isMail)),
    others: names(left.filter(file => !isMail(file))),
  };
}

/** To be said of files that come from folders, when these have more, or when others beside them can't be taken. */
export function missingNote(folders: readonly InFolder[], beside: readonly string[] = []) {
  const unread = folders.flatMap(({ unread }) => unread);
  const mails = folders.flatMap(({ mails = [] }) => mails);
  const others = [...folders.flatMap(({ others = [] }) => others), ...beside];
  return [
    folders.some(({ files }) => files.length === MOST_LISTED) &&
      t('Seuls les {count} premiers fichiers de ce dossier ont été ajoutés.', { count: MOST_LISTED }),
    unread.length > 0 &&
      t(
        '{n} {n|dossier laissé de côté, faute de pouvoir le|dossiers laissés de côté, faute de pouvoir les} lire : {names}.',
        {
          n: unread.length,
          names: someNames(unread.map(fileName)),
        },
      ),
    mails.length > 0 &&
      t('{n} {n|e-mail laissé|e-mails laissés} de côté, à convertir d’abord en PDF : {names}.', {
        n: mails.length,
        names: someNames(mails),
      }),
    others.length > 0 &&
      t('{n} {n|fichier laissé|fichiers laissés} de côté, d’un type qui n’est pas pris en charge : {names}.', {
        n: others.length,
        names: someNames(others),
      }),
  ]
    .filter(Boolean)
    .join(' ');
}

/** What a dropped folder has to give or to tell; null for one that has neither, and for a file. */
export async function insideDropped(
  platform: AppWindow['platform'],
  dropped: File,
  extensions: Extensions,
): Promise<InFolder | null> {
  const location = platform.pathOfDropped(dropped);
  // A dropped folder looks like an empty file without a type.
  if (!location || dropped.type) return null;
  const list = (wanted: string[]) => platform.batch.listTree(location, wanted);
  const inside = await withOthers(extensions, list).catch(() => null);
  return inside && [inside.files, inside.unread, inside.mails, inside.others].some(found => found?.length)
    ? inside
    : null;
}

/** What is open in any tab, as it is on disk. */
export async function takeOpen(app: AppWindow, extensions: Extensions): Promise<Added> {
  const documents = await openInTabs(app);
  const saved = documents.flatMap(({ location, dirty }) =>
    location && passes(location, { extensions }) ? { name: fileName(location), location, dirty } : [],
  );
  const skipped = documents.length - saved.length;
  return { files: saved.map(({ name, location }) => ({ name, location })), message: said() };

  function said() {
    if (documents.length === 0) return t('Aucun document ouvert.');
    return [
      skipped && t('{skipped} document(s) jamais enregistré(s) ignoré(s) : enregistrez-les d’abord.', { skipped }),
      saved.some(({ dirty }) => dirty) && t('Les documents modifiés sont pris dans leur version enregistrée.'),
    ]
      .filter(Boolean)
      .join(' ');
  }
}

/** A folder gives all its files. */
export async function takeDropped(
  { platform }: AppWindow,
  dropped: readonly File[],
  extensions: Extensions,
): Promise<Added> {
  const files: ListedFile[] = [];
  const folders: InFolder[] = [];
  const others: string[] = [];
  for (const file of dropped) {
    const location = platform.pathOfDropped(file);
    if (location && passes(file.name, { extensions })) files.push({ name: file.name, location });
    else {
      const inside = await insideDropped(platform, file, extensions);
      if (inside) {
        folders.push(inside);
        files.push(...inside.files);
      } else others.push(file.name);
    }
  }
  return { files, message: missingNote(folders, others) };
}
