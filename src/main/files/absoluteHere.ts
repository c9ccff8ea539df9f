import { isAbsolute } from 'node:path';

/**
 * The path itself, or a failure as of a missing file when this system takes it for a relative one.
 * Pages and PDFs bring Windows paths to every system, and "C:\plan.pdf" names a file of the working folder on Linux.
 */
export function absoluteHere(path: string): string {
  if (isAbsolute(path)) return path;
  throw Object.assign(new Error(`ENOENT: no such file or directory, '${path}'`), { code: 'ENOENT' });
}
