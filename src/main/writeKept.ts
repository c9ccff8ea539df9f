import { existsSync, renameSync } from 'node:fs';
import { basename } from 'node:path';
import { note } from './journal/journal';
import type { jsonFile } from './jsonFile';
import { writeErrorMessage } from './saving/documentWrite';
import { writeError } from './saving/writeError';

/**
 * Writes a file of the profile that may hold the work of years: one that has just not been read (`isRead`) is set aside,
 * and not replaced. Fails with a sentence for the user.
 */
export function writeKept(file: ReturnType<typeof jsonFile>, value: unknown, isRead: boolean) {
  try {
    if (!isRead && existsSync(file.path)) {
      renameSync(file.path, `${file.path}.illisible`);
      note('AVERT', 'profil', `${basename(file.path)} illisible, mis de côté`);
    }
    file.write(value, 2);
  } catch (cause) {
    throw new Error(writeErrorMessage(writeError(cause, file.path, { stage: 'write' }), file.path), { cause });
  }
}
