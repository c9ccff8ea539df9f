/*
 * Makes a PDF/A copy as one action of the window. `saveCopy` is given the steps as callbacks: what
 * to ask, how to build and what to say once the file is saved. The build's report travels with the
 * built copy to `says`, which stores it with the location in `archived` for the report dialog.
 */
import type { BuildResult } from '../../../../core/build/build';
import { DEFAULT_PDFA_LEVEL, type PdfALevel } from '../../../../core/metadata/standard';
import type { PdfAExportReport } from '../../../../core/standards/copies/archiveCopy';
import { t } from '../../../i18n';
import { baseName, documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { standardsUi } from '../../../state/standards/standardsUi';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { savedApart } from '../../files/saving/leftOut';
import { agreesToUnlock, saveCopy } from '../../files/saving/saveCopy';
import { ENCRYPTED_NOTICE } from '../print/openStandardChoice';
import { tellCopying } from '../tellCopying';

/** Writes a copy of the document for the archive, and tells what it has changed. The document and its file stay as they are. */
export const savePdfA = (app: AppWindow, level: PdfALevel = DEFAULT_PDFA_LEVEL) =>
  app.run('PDF/A', async app => {
    // Tested ahead of `saveCopy`, so a refusal ends with the notice in the status bar and no copy
    // is begun.
    if (app.get(documentState).extras.certificates) return setStatus(app, ENCRYPTED_NOTICE);
    await saveCopy(app, {
      of: 'document',
      asks: () => agreesToUnlock(app),
      name: `${app.get(baseName)} (PDF-A).pdf`,
      filters: [{ name: t('Document PDF/A'), extensions: ['pdf'] }],
      make: app => makePdfA(app, level),
      says(copy, saved) {
        app.set(standardsUi, { archived: { location: saved, report: copy.pdfa } });
        return savedApart(copy, t('Copie PDF/A enregistrée'), t('Copie PDF/A enregistrée : {saved}', { saved }));
      },
    });
  });

async function makePdfA(app: ActionWindow, level: PdfALevel) {
  const built = await app.doc.build(undefined, {
    pdfa: { level },
    title: app.get(baseName),
    signal: app.signal,
    onProgress: tellCopying(app, t('Création de la copie PDF/A')),
  });
  // The cast states that a build asked for `pdfa` brings its report along. `says` relies on this
  // and reads `copy.pdfa` without a test.
  return built as BuildResult & { pdfa: PdfAExportReport };
}
