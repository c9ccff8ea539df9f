import type { Desktop } from '../../bridge/contract';
import { fileName } from '../../shared/fileName';
import { newId } from '../../shared/newId';
import { inOneLine } from '../../shared/plainName';
import { platformFile } from './files';

export interface WatchedFiles {
  /** The watched folder, and the one that results go to. */
  input: string;
  output: string;
  /** Without their dot. */
  extensions: readonly string[];
  subfolders: boolean;
}

/** What arrives in the watched folder. The core sees to it that each file is converted once. */
export const watchFolderServices = (desktop: Desktop) => ({
  /**
   * The answer gives the files that have arrived since the last time, those that nobody can read, new paths of those
   * that could not be moved before, what failed before this watch, and why the output folder is closed.
   */
  watch({ input, output, extensions, subfolders }: WatchedFiles) {
    const id = newId('watch');
    return async (signal: AbortSignal) => {
      const found = await desktop.findArrivals(id, input, output, [...extensions], subfolders, signal);
      return {
        ...found,
        arrived: found.arrived.map(location => ({ name: inOneLine(fileName(location)), location })),
        barred: found.barred.map(location => inOneLine(fileName(location))),
        failed: found.failed.map(file => ({ ...file, name: inOneLine(file.name) })),
      };
    };
  },
  /** Null for a file that is gone, or has changed since it arrived: it will arrive again. */
  async begin(location: string) {
    const token = await desktop.beginConversion(location);
    return token === null
      ? null
      : {
          write: (folder: string, name: string, bytes: Uint8Array) =>
            desktop.writeConverted(token, folder, name, bytes),
          /** Moves the file to "Traités". */
          end: (failure = '') => desktop.endConversion(token, failure),
        };
  },
  /** What has arrived. Fails with a sentence that names the file. */
  read: async (location: string) => platformFile(await desktop.readArrived(location)),
  /**
   * Moves a file to "Traités" that is not to be converted, or that was and is not to be again. If it can't be moved, it is
   * left alone as well.
   */
  putAway: (location: string, isConverted: boolean) => desktop.putAway(location, isConverted),
  /** Fails with a sentence when the folder can't be read, or not be written into. */
  tryFolder: (folder: string) => desktop.tryFolder(folder),
  /** The tab that does the work comes forward with its tasks. */
  showTasks: () => desktop.showWatchTasks(),
});
