import type { WatchSettings } from './watchSettings';

/** Windows takes small letters for capitals, and either slash. */
export const sameish = (path: string) =>
  path
    .replace(/[\\/]+/g, '\\')
    .replace(/\\$/, '')
    .toLowerCase();

/** At any depth. */
export const insideFolder = (location: string, folder: string) =>
  folder !== '' && sameish(location).startsWith(`${sameish(folder)}\\`);

/** Where the files go that have been worked on. */
const PROCESSED = 'traités';

/** What Office, browsers and copies have not finished, or keep for themselves. */
const UNFINISHED = /^~\$|^\.|\.(?:tmp|part|crdownload)$/i;

/** Whether a file that lies in the watched folder is to be taken. */
export function watchCandidate(location: string, { input, output }: WatchSettings) {
  // The output folder of a watched folder below it holds everything.
  if (insideFolder(output, input) && insideFolder(location, output)) return false;
  const folders = sameish(location)
    .slice(sameish(input).length + 1)
    .split('\\');
  const name = folders.pop() ?? '';
  return !folders.includes(PROCESSED) && !UNFINISHED.test(name);
}
