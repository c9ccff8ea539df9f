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
  /** Those that are left out, though letters and tables are taken. */
  mails?: FolderFiles['files'];
}

export async function pickListedFolder(
  { platform }: AppWindow,
  title: string,
  extensions: Extensions,
  recursive: boolean,
): Promise<Added> {
  const { pickFolder, listFolder, listTree } = platform.batch;
  const folder = await pickFolder(title);
  if (folder === null) return { files: [] };
  const found = await withMails(extensions, async wanted =>
    recursive ? listTree(folder, wanted) : { files: await listFolder(folder, wanted), unread: [] },
  );
  return { files: found.files, message: missingNote([found]) };
}

/** The folder is listed once, unless its mails could take the place of other files. */
async function withMails(
  extensions: Extensions,
  list: (extensions: string[]) => Promise<FolderFiles>,
): Promise<InFolder> {
  if (!extensions.includes('docx') || extensions.includes('eml')) return list([...extensions]);
  const { files, unread } = await list([...extensions, ...MAILS]);
  if (files.length === MOST_LISTED) return { ...(await list([...extensions])), mails: (await list(MAILS)).files };
  const isMail = ({ name }: ListedFile) => passes(name, { extensions: MAILS });
  return { files: files.filter(file => !isMail(file)), unread, mails: files.filter(isMail) };
}

/** To be said of files that come from folders, when these have more, or `others` among them can't be taken. */
export function missingNote(folders: readonly InFolder[], others = 0) {
  const unread = folders.flatMap(({ unread }) => unread);
  const mails = folders.flatMap(({ mails = [] }) => mails);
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
        names: someNames(mails.map(({ name }) => name)),
      }),
    others > 0 &&
      t('{n} {n|fichier laissé|fichiers laissés} de côté : ce type de fichier n’est pas pris en charge.', {
        n: others,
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
  const inside = await withMails(extensions, list).catch(() => null);
  return inside?.files.length || inside?.unread.length || inside?.mails?.length ? inside : null;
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
    if (skipped)
      return t('{skipped} document(s) jamais enregistré(s) ignoré(s) : enregistrez-les d’abord.', { skipped });
    return saved.some(({ dirty }) => dirty) ? t('Les documents modifiés sont pris dans leur version enregistrée.') : '';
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
  let others = 0;
  for (const file of dropped) {
    const location = platform.pathOfDropped(file);
    if (location && passes(file.name, { extensions })) files.push({ name: file.name, location });
    else {
      const inside = await insideDropped(platform, file, extensions);
      if (inside) {
        folders.push(inside);
        files.push(...inside.files);
      } else others++;
    }
  }
  return { files, message: missingNote(folders, others) };
}
