import { fileName, folderOf } from '../../shared/fileName';
import type { WatchSettings } from './watchSettings';

type Folders = Pick<WatchSettings, 'input' | 'output'>;

/**
 * Windows takes small letters for capitals, and either slash. Macs and some servers write an accent as a letter of its
 * own.
 */
export const sameish = (path: string) =>
  path
    .replace(/[\\/]+/g, '\\')
    .replace(/\\$/, '')
    .normalize()
    .toLowerCase();

/** At any depth. */
export const insideFolder = (location: string, folder: string) =>
  folder !== '' && sameish(location).startsWith(`${sameish(folder)}\\`);

/** Where the files go that have been worked on. */
export const PROCESSED_FOLDER = 'Traités';
/** In that folder, where those go that could not be converted, or were not to be: nobody would find them among the others. */
export const FAILED_FOLDER = 'Non convertis';
export const isProcessedFolder = (name: string) => sameish(name) === sameish(PROCESSED_FOLDER);

/** What Office, browsers and copies have not finished, or keep for themselves. */
const UNFINISHED = /^~\$|^\.|\.(?:tmp|part|crdownload)$/i;

/** Whether a file that lies in the watched folder is to be taken. */
export const watchCandidate = (location: string, folders: Folders) =>
  !UNFINISHED.test(fileName(location)) && watchedBelow(folderOf(location), folders);

/** Whether files are taken from this folder: the watched one, or one below it. */
export function watchedBelow(folder: string, { input, output }: Folders) {
  // The output folder of a watched folder below it holds everything.
  if (insideFolder(output, input) && (sameish(folder) === sameish(output) || insideFolder(folder, output)))
    return false;
  return !sameish(folder).slice(sameish(input).length).split('\\').some(isProcessedFolder);
}
