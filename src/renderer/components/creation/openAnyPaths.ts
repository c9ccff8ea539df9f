import { fileName, isNamedPdf } from '../../../shared/fileName';
import type { AppWindow } from '../../window/appWindow';
import { openPaths } from '../files/opening/openDocuments';

/** Opens files on disk, each as a document of its own. A PDF waits for no other file: it is read where it opens. */
export async function openAnyPaths(app: AppWindow, paths: readonly string[]) {
  const files = paths.map(location => ({ name: fileName(location), location }));
  const pdfs = files.filter(isNamedPdf).map(({ location }) => location);
  const others = files.filter(file => !isNamedPdf(file));
  if (pdfs.length) await openPaths(app, pdfs);
  if (others.length) await (await import('./importFiles')).importFiles(app, others);
}
