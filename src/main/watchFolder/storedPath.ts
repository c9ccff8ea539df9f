import { basename, dirname, join, relative, sep } from 'node:path';
import { FAILED_FOLDER, isProcessedFolder, PROCESSED_FOLDER } from '../../core/watchFolder/watchCandidate';
import { watchedFolderOf } from '../files/watchedFolders';

/**
 * Where a file of the watched folder goes if nothing of its name is there: to "Traités" of the folder where it has arrived,
 * and to a folder of its own there unless it was converted. It may lie in one of them already, and have been tried again.
 */
export function storedPath(path: string, isConverted: boolean): string {
  const folder = dirname(path);
  const watched = watchedFolderOf(path) ?? folder;
  const steps = relative(watched, folder).split(sep);
  const at = steps.findIndex(isProcessedFolder);
  const processed = at < 0 ? join(folder, PROCESSED_FOLDER) : join(watched, ...steps.slice(0, at + 1));
  return join(processed, ...(isConverted ? [] : [FAILED_FOLDER]), basename(path));
}
