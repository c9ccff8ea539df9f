import { isNamedPdf } from '../../../shared/fileName';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import type { DocumentFile } from '../../pdf/opening/source';
import { nextProfileId } from '../../state/creationProfiles/nextProfile';
import { setNotice, setStatus, status } from '../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { agreedPdfs, convertAll, type FileToConvert, missingPictures } from '../files/incoming/convertFiles';
import { finishCreated, tellCreated } from '../files/incoming/finishCreated';
import { openDocuments, tellNotOpened } from '../files/opening/openDocuments';
import { combine } from '../pages/combining/combine';

/** Files may come from outside while others are still being converted. */
const inTurn = createQueue();

/** Opens files of any kind, each as a document of its own or all as one. Those that are no PDF become one first. */
export const importFiles = (app: AppWindow, files: readonly FileToConvert[], { joined = false } = {}) =>
  inTurn(() =>
    app.run(t('création de PDF'), async app => {
      const conversion = await convertAll(app, files, joined);
      const { failures } = conversion;
      const taken = files.filter(file => !failures.has(file));
      if (joined) {
        await openJoined(app, await agreedPdfs(conversion), textOfImport(taken, joined));
        return;
      }
      const { pdfs, troubles, unprotected } = await finishEach(app, conversion.pdfs);
      await openDocuments(
        app,
        pdfs.map(pdf => [pdf]),
      );
      // What is to be known of an opened PDF matters more.
      if (!taken.every(isNamedPdf) || !app.get(status).stays) setStatus(app, textOfImport(taken, joined));
      const missing = [missingPictures(pdfs), ...troubles].filter(Boolean).join('\n');
      if (missing) setNotice(app, missing);
      const errors = [...failures.values(), ...unprotected];
      if (errors.length > 0) tellNotOpened(app, ...errors);
    }),
  );

/** Those that were PDFs before stay as they are. One that can't be protected as the profile asks keeps no other back. */
async function finishEach(app: ActionWindow, made: readonly DocumentFile[]) {
  const pdfs: DocumentFile[] = [];
  const troubles: string[] = [];
  const unprotected: unknown[] = [];
  for (const pdf of made) {
    try {
      const { file, trouble } = pdf.unsaved ? await finishCreated(app, pdf) : { file: pdf, trouble: '' };
      pdfs.push(file);
      troubles.push(trouble);
    } catch (error) {
      app.signal.throwIfAborted();
      unprotected.push(error);
    }
  }
  return { pdfs, troubles, unprotected };
}

/** As one document, with a bookmark for each, which `done` tells. One of them may stay closed for want of its password. */
export async function openJoined(app: ActionWindow, pdfs: readonly DocumentFile[], done: string) {
  const [first, second] = pdfs;
  if (!first) return;
  if (second) {
    const items = pdfs.map((file, index) => ({ key: `${index}`, name: file.name, file, range: '' }));
    const choice = { items, place: 'new', page: 1, bookmarks: true, keepExtension: false } as const;
    const isOpen = await combine(app, { ...choice, profileId: nextProfileId() }, app.signal);
    if (isOpen && !app.get(status).stays) setStatus(app, done);
    return;
  }
  const { file, trouble } = await finishCreated(app, first);
  await openDocuments(app, [[file]]);
  tellCreated(app, done, trouble);
}

function textOfImport(files: readonly FileToConvert[], joined: boolean) {
  const { length } = files;
  const converted = files.filter(file => !isNamedPdf(file)).length;
  const x = length === 1 ? '' : joined ? t(' et réunis') : t(', un document par fichier');
  return converted
    ? t('{converted} fichier(s) converti(s) en PDF{x} : pensez à l’enregistrer.', { converted, x })
    : t('{length} PDF ouvert(s).', { length });
}
