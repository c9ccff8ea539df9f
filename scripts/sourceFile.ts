import { existsSync } from 'node:fs';
import { join } from 'node:path';

/**
 * A file of `src` as the build names it. One that has been moved must be told here: rules for a name that nothing bears
 * would do nothing, and the program would start later without a word.
 */
export function sourceFile(path: string) {
  const file = join(import.meta.dirname, '../src', path);
  if (!existsSync(file)) throw new Error(`The build has a rule for src/${path}, which isn’t there any more.`);
  return file.replaceAll('\\', '/');
}
