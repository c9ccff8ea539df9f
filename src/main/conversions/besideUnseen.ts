import { basename, dirname, extname, relative, sep } from 'node:path';
import { IMAGE_EXTENSIONS } from '../../core/creation/fileKinds';
import { isProcessedFolder } from '../../core/watchFolder/watchCandidate';

const SHOWN: readonly string[] = [...IMAGE_EXTENSIONS, 'svg', 'ico', 'avif', 'css', 'woff', 'woff2', 'ttf', 'otf'];

/**
 * Whether a page that nobody has looked at may show a file of its folder, where those of other people lie too: pictures
 * and styles, and whatever was saved with the page, such as the sheets in "Budget_fichiers".
 */
export function isShownBeside(page: string, path: string) {
  const steps = relative(dirname(page), path).split(sep);
  const own = basename(page, extname(page)).toLowerCase();
  const [first = ''] = steps;
  const isOwn = steps.length > 1 && first.toLowerCase().startsWith(own) && /^[_.-]/.test(first.slice(own.length));
  return isOwn || (SHOWN.includes(extname(path).slice(1).toLowerCase()) && !steps.some(isProcessedFolder));
}
