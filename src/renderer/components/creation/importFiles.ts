import { isNamedPdf } from '../../../shared/fileName';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import type { DocumentFile } from '../../pdf/opening/source';
import { setNotice, setStatus, status } from '../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { agreedPdfs, convertAll, type FileToConvert, missingPictures } from '../files/incoming/convertFiles';
import { openDocuments, tellNotOpened } from '../files/opening/openDocuments';
import { combine } from '../pages/combining/combine';

/** Files may come from outside while others are still being converted. */
const inTurn = createQueue();

/** Opens files of any kind, each as a document of its own or all as one. Those that are no PDF become one first. */
export const importFiles = (app: AppWindow, files: readonly FileToConvert[], { joined = false } = {}) =>
  inTurn(() =>
    app.run(t('création de PDF'), async app => {
      const conversion = await convertAll(app, files, joined);
      const { pdfs, failures } = conversion;
      if (!joined)
        await openDocuments(
          app,
          pdfs.map(pdf => [pdf]),
        );
      else if (!(await openJoined(app, await agreedPdfs(conversion)))) return;
      tellOfImport(
        app,
        files.filter(file => !failures.has(file)),
        joined,
      );
      const missing = !joined && missingPictures(pdfs);
      if (missing) setNotice(app, missing);
      if (!joined && failures.size > 0) tellNotOpened(app, ...failures.values());
    }),
  );

/** As one document, with a bookmark for each. Answers false when one of them stays closed for want of its password. */
export async function openJoined(app: ActionWindow, pdfs: readonly DocumentFile[]) {
  if (pdfs.length > 1) {
    const items = pdfs.map((file, index) => ({ key: `${index}`, name: file.name, file, range: '' }));
    return combine(app, { items, place: 'new', page: 1, bookmarks: true, keepExtension: false }, app.signal);
  }
  await openDocuments(app, [[...pdfs]]);
  return true;
}

function tellOfImport(app: AppWindow, files: readonly FileToConvert[], joined: boolean) {
  const { length } = files;
  const converted = files.filter(file => !isNamedPdf(file)).length;
  const x = length === 1 ? '' : joined ? t(' et réunis') : t(', un document par fichier');
  if (converted)
    setStatus(app, t('{converted} fichier(s) converti(s) en PDF{x} : pensez à l’enregistrer.', { converted, x }));
  // What is to be known of an opened PDF matters more.
  else if (!app.get(status).stays) setStatus(app, t('{length} PDF ouvert(s).', { length }));
}
