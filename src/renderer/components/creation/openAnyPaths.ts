/*
 * Sorts paths by whether their name is that of a PDF, opens the PDFs straight away and passes the
 * others on to be imported. A file of unknown kind is first looked at by `takeUnknown`, which may
 * refuse it. Refusals are gathered and told together, before the import of the accepted files
 * begins.
 */
import { kindOfType } from '../../../core/creation/fileKinds';
import { extensionOf } from '../../../core/document/canOpenAttachment';
import { fileName, isNamedPdf } from '../../../shared/fileName';
import type { AppWindow } from '../../window/appWindow';
import type { FileToConvert } from '../files/incoming/convertFiles';
import { openPaths, tellNotOpened } from '../files/opening/openDocuments';

/** Opens files on disk, each as a document of its own. A PDF waits for no other file: it is read where it opens. */
export async function openAnyPaths(app: AppWindow, paths: readonly string[]) {
  const files = paths.map(location => ({ name: fileName(location), location }));
  const pdfs = files.filter(isNamedPdf).map(({ location }) => location);
  if (pdfs.length) await openPaths(app, pdfs);
  const others: FileToConvert[] = [];
  const refused: unknown[] = [];
  // One after another, so `others` keeps the order of the paths; a refusal is noted and the loop
  // goes on with the next file.
  for (const file of files.filter(file => !isNamedPdf(file)))
    await takeOnDisk(app, file).then(
      taken => others.push(taken),
      error => refused.push(error),
    );
  if (refused.length) tellNotOpened(app, ...refused);
  // The import code is loaded only when there is something to convert.
  if (others.length) await (await import('./importFiles')).importFiles(app, others);
}

async function takeOnDisk(app: AppWindow, file: { name: string; location: string }): Promise<FileToConvert> {
  // A kind known by its extension is taken as it is, without asking the disk.
  if (kindOfType(extensionOf(file.name))) return file;
  const [facts] = await app.platform.fileInfo([file.location]);
  const read = async () => (await app.platform.readFile(file.location)).bytes;
  const { takeUnknown } = await import('./takeUnknown');
  // The size falls back to 0 when no facts came back; `read` fetches the bytes only when it is
  // called.
  return takeUnknown(app, { ...file, size: facts?.size ?? 0, read });
}
