import { compact } from '../../../shared/compact';
import { isNamedPdf } from '../../../shared/fileName';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import type { DocumentFile } from '../../pdf/opening/source';
import { nextProfileId } from '../../state/creationProfiles/nextProfile';
import { setNotice, setStatus, status } from '../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { agreedPdfs, convertAll, type FileToConvert, missingParts } from '../files/incoming/convertFiles';
import { finishIfCreated, tellCreated } from '../files/incoming/finishCreated';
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
      // Each file has become one document.
      const opened = taken.filter((_, index) => !unprotected.has(index));
      await openDocuments(
        app,
        // Those that open in other tabs tell it there.
        pdfs.map(pdf => [compact({ ...pdf, notice: pdf.notice || missingParts([pdf]) || undefined })]),
      );
      // What is to be known of an opened PDF matters more.
      if (opened.length > 0 && (!opened.every(isNamedPdf) || !app.get(status).stays))
        setStatus(app, textOfImport(opened, joined));
      const missing = [missingParts(pdfs), ...troubles].filter(Boolean).join('\n');
      if (missing) setNotice(app, missing);
      const errors = [...failures.values(), ...unprotected.values()];
      if (errors.length > 0) tellNotOpened(app, ...errors);
    }),
  );

/** A file that can't be protected as the profile asks keeps no other back. */
async function finishEach(app: ActionWindow, made: readonly DocumentFile[]) {
  const pdfs: DocumentFile[] = [];
  const troubles: string[] = [];
  /** By their places. */
  const unprotected = new Map<number, unknown>();
  for (const [index, pdf] of made.entries()) {
    try {
      const { file, trouble } = await finishIfCreated(app, pdf);
      pdfs.push(file);
      troubles.push(trouble);
    } catch (error) {
      app.signal.throwIfAborted();
      unprotected.set(index, error);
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
  const { file, trouble } = await finishIfCreated(app, first);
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
