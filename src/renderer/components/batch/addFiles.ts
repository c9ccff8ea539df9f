// Where the files of the list come from.
import { MOST_LISTED } from '../../../bridge/folders';
import { BATCH_EXTENSIONS, IMAGE_EXTENSIONS, IMPORT_OFFICE } from '../../../core/creation/fileKinds';
import { passes } from '../../../shared/extensions';
import { fileName } from '../../../shared/fileName';
import { t } from '../../i18n';
import { portfolioBatchFiles } from '../../pdf/batch/readBatchFile';
import type { ListedFile } from '../../state/batch/fileList';
import { openInTabs } from '../../state/batch/openInTabs';
import type { AppWindow } from '../../window/appWindow';

export interface Added {
  files: readonly ListedFile[];
  /** To be said with them. */
  message?: string;
}

/**
 * Used for the picker's first filter, for folder listings and for the check on open and dropped
 * files, so these ways in agree on what is taken. Portfolios are the exception and are picked with
 * PDF_FILTER alone.
 */
const extensions = [...BATCH_EXTENSIONS];
const PDF_FILTER = { name: 'PDF', extensions: ['pdf'] };
const FILTERS = [
  { name: t('Fichiers pris en charge'), extensions },
  PDF_FILTER,
  { name: t('Images'), extensions: [...IMAGE_EXTENSIONS] },
  { name: t('Documents Office'), extensions: [...IMPORT_OFFICE] },
];

export async function pickFiles({ platform }: AppWindow): Promise<Added> {
  return { files: await platform.batch.pickFiles(t('Fichiers à traiter'), FILTERS) };
}

export async function pickFolder({ platform }: AppWindow, recursive: boolean): Promise<Added> {
  const title = recursive ? t('Dossier à traiter, avec ses sous-dossiers') : t('Dossier à traiter');
  return listed(await platform.batch.pickFolderFiles(title, extensions, recursive));
}

/**
 * The array alone doesn't tell whether files were left out, so a length of MOST_LISTED is read as
 * a cut list. A folder holding exactly that many files gets the message too.
 */
const listed = (files: readonly ListedFile[]): Added => ({
  files,
  message:
    files.length < MOST_LISTED
      ? ''
      : t('Seuls les {count} premiers fichiers de ce dossier ont été ajoutés.', { count: MOST_LISTED }),
});

/** The PDFs attached to portfolios. Of several, all can be read or none is taken. */
export async function pickPortfolios({ platform }: AppWindow): Promise<Added> {
  const portfolios = await platform.batch.pickFiles(t('Porte-documents PDF'), [PDF_FILTER]);
  // Leaving the picker is no reason for a message, unlike portfolios in which no PDF is found.
  if (portfolios.length === 0) return { files: [] };
  const files: ListedFile[] = [];
  // Read one after another, which keeps the order of the picked portfolios. The first failure
  // rejects the whole call, and what was gathered until then is never returned.
  for (const { location } of portfolios) files.push(...(await portfolioBatchFiles(platform, location)));
  const n = files.length;
  const found = t('{n} PDF du porte-documents ajouté(s) : décochez ceux à ne pas traiter.', { n });
  return { files, message: n ? found : t('Aucun PDF dans ce porte-documents.') };
}

/** What is open in any tab, as it is on disk. */
export async function takeOpen(app: AppWindow): Promise<Added> {
  const documents = await openInTabs(app);
  // An empty array drops the document, an array of one keeps it. `dirty` comes along only for the
  // choice of message and is taken off again in the returned files.
  const saved = documents.flatMap(({ title, location, dirty }) =>
    location && passes(location, { extensions }) ? { name: fileName(title), location, dirty } : [],
  );
  const skipped = documents.length - saved.length;
  return { files: saved.map(({ name, location }) => ({ name, location })), message: said() };

  // Gives one message at most, and the first that applies: with 1 document skipped and 2 modified,
  // only the skipped one is mentioned.
  function said() {
    if (documents.length === 0) return t('Aucun document ouvert.');
    if (skipped)
      return t('{skipped} document(s) jamais enregistré(s) ignoré(s) : enregistrez-les d’abord.', { skipped });
    return saved.some(({ dirty }) => dirty) ? t('Les documents modifiés sont pris dans leur version enregistrée.') : '';
  }
}

/** A folder gives all its files. */
export async function takeDropped({ platform }: AppWindow, dropped: readonly File[]): Promise<Added> {
  // Filled in the order of the drop. Folders are awaited inside the loop, so the files of a folder
  // stand where the folder was dropped.
  const files: ListedFile[] = [];
  // Counts dropped items that gave nothing, not the files within them: a folder that yields no
  // file adds 1, however much it holds. A listing that fails is turned into an empty one, so a
  // single folder can't make the whole drop fail.
  let others = 0;
  for (const file of dropped) {
    const location = platform.pathOfDropped(file);
    if (location && passes(file.name, { extensions })) files.push({ name: file.name, location });
    else {
      // A folder looks like an empty file without a type.
      const inside =
        location && !file.type ? await platform.batch.listFolder(location, extensions, true).catch(() => []) : [];
      files.push(...inside);
      if (inside.length === 0) others++;
    }
  }
  return {
    files,
    message: others
      ? t('{n} fichier(s) laissé(s) de côté : ce type de fichier n’est pas pris en charge.', { n: others })
      : '',
  };
}
