/*
 * Converts Office documents with the converter found on this computer and opens the result as one
 * document. `officeToPdf` checks for a converter and picks the files; it then either converts them
 * at once or leaves them in `creationUi` for a further choice. `convertOfficeFiles` does the
 * conversion itself and can be called on its own with a choice of pages.
 */
import { IMPORT_OFFICE } from '../../../core/creation/fileKinds';
import { t } from '../../i18n';
import { officeAsPdfs } from '../../pdf/asPdf';
import { setNotice } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { agreedPdfs, conversionOf, convertOrSplit, type FileToConvert } from '../files/incoming/convertFiles';
import { creationUi } from './creationUi';
import { openJoined } from './importFiles';

export async function officeToPdf(app: AppWindow, withPages = false) {
  const { office, batch } = app.platform;
  // Asked before the picker opens, so that nobody chooses files in vain.
  if (!(await office.converter()))
    return setNotice(
      app,
      t('Conversion impossible : ni Microsoft Office ni LibreOffice ne sont installés sur ce poste.'),
    );
  const filter = { name: t('Documents Office'), extensions: [...IMPORT_OFFICE] };
  const files = await batch.pickFiles(t('Documents Office à convertir'), [filter]);
  if (files.length === 0) return;
  // With `withPages` nothing is converted yet: the files only wait in the state.
  if (withPages) app.set(creationUi, { officeChoice: files });
  else await convertOfficeFiles(app, files);
}

/** All become one document. Of each only the `pages` are kept, such as "1-3, 8". */
export const convertOfficeFiles = (app: AppWindow, files: readonly FileToConvert[], pages = '') =>
  app.run('Office → PDF', async app => {
    const { platform, signal } = app;
    const { length } = files;
    // Any converter other than `microsoft` is named LibreOffice in the progress text.
    const x = (await platform.office.converter()) === 'microsoft' ? 'Microsoft Office' : 'LibreOffice';
    app.track(() => t('Conversion par {x}… (jusqu’à une minute par document)', { x }))(0, length);
    // The same choice of pages goes to every file, without the blanks around it: " 1-3, 8 " is
    // passed on as "1-3, 8".
    const converted = await convertOrSplit(app, files, read => officeAsPdfs(platform, read, pages.trim(), signal));
    const pdfs = await agreedPdfs(conversionOf(files, converted));
    // The sentence counts the agreed PDFs, which need not be as many as the files.
    await openJoined(
      app,
      pdfs,
      t('{length} document(s) converti(s) en PDF : pensez à l’enregistrer.', { length: pdfs.length }),
    );
  });
