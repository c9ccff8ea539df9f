/*
 * Brings finished files into the output folder, each write with a time limit of its own. The names
 * that the platform gives back are gathered in order: they are the result, or they tell in the
 * error how far the writing came. No files give an empty list.
 */
import { pageFileName } from '../../../core/document/outputs';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import type { FileWatch } from '../batch/fileInWork';
import { describeLoadError } from '../opening/describeLoadError';
import { transferTime, withinTime } from './withinTime';

/**
 * Writes the results one after the other, each under a free name. When one can't be written, the user is told which are
 * there.
 */
export async function writeResults(
  { batch }: Pick<Platform, 'batch'>,
  folder: string,
  name: string,
  files: readonly Uint8Array[],
  watch: FileWatch,
): Promise<string[]> {
  const written: string[] = [];
  const tooLong = () => t('le dossier « {folder} » ne répond plus', { folder });
  for (const [rank, bytes] of files.entries()) {
    const wanted = pageFileName(name, rank + 1, files.length);
    const write = () => batch.writeNewFile(folder, wanted, bytes);
    try {
      // The limit grows with the file: 1,000,000 bytes get 120,000 + 2,000 ms.
      written.push(await withinTime(watch, transferTime(bytes.length), tooLong, write));
    } catch (cause) {
      const [first, ...others] = written;
      // With nothing written there is nothing to add, and the cause goes on unchanged.
      if (!first) throw cause;
      // After a single file, first and last are the same name.
      const last = others.at(-1) ?? first;
      const error = describeLoadError(cause);
      throw new Error(
        t('{error} — {n} {n|fichier|fichiers} sur {count} déjà {n|écrit|écrits}, de « {first} » à « {last} »', {
          error,
          n: written.length,
          count: files.length,
          first,
          last,
        }),
        { cause },
      );
    }
  }
  return written;
}
