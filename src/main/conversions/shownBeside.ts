import { basename, dirname, extname, relative, sep } from 'node:path';
import { IMAGE_EXTENSIONS } from '../../core/creation/fileKinds';
import { isProcessedFolder } from '../../core/watchFolder/watchCandidate';

const SHOWN: readonly string[] = [
  ...IMAGE_EXTENSIONS,
  ...['svg', 'ico', 'avif', 'apng', 'jfif', 'css', 'woff', 'woff2', 'ttf', 'otf'],
];

/**
 * What browsers and Office add to the name of a page for the folder that they save with it. In each language it is another
 * word, and Windows moves and deletes the two together by the same list.
 */
const SAVED_WITH =
  /^(?:[._]files|[_-]fichiers|-dateien|[_-]archivos|_arquivos|_bestanden|_bylos|_datoteke|_dosyalar|_elemei|_failid|_fails|_fajlovi|_ficheiros|_file|-filer|_fitxategiak|_fitxers|_pliki|_soubory|_tiedostot)$/;

/**
 * Whether a page of the workstation may show a file of its folder, where the user's own lie too: pictures and styles, and
 * whatever was saved with the page, such as the sheets in "Budget_fichiers".
 */
export function isShownBeside(page: string, path: string) {
  const steps = relative(dirname(page), path).split(sep);
  const own = basename(page, extname(page)).toLowerCase();
  const [first = ''] = steps.map(step => step.toLowerCase());
  const isOwn = steps.length > 1 && first.startsWith(own) && SAVED_WITH.test(first.slice(own.length));
  return isOwn || (SHOWN.includes(extname(path).slice(1).toLowerCase()) && !steps.some(isProcessedFolder));
}
