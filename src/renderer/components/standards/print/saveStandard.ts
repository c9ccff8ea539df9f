/*
 * Builds and saves a copy to a print standard, then opens its report. The callback `says` runs
 * inside the action, so the result is carried out through `saved`. This stays undefined when
 * `says` is not reached or the build brings no report, and then no dialog opens.
 */
import type { PrintCopy, StandardExportReport } from '../../../../core/standards/copies/printCopy';
import { t } from '../../../i18n';
import { baseName } from '../../../state/document/document';
import { printCopies } from '../../../state/printCopies';
import type { AppWindow } from '../../../window/appWindow';
import { savedApart } from '../../files/saving/leftOut';
import { saveCopy } from '../../files/saving/saveCopy';
import { tellCopying } from '../tellCopying';

/** Saves a copy that keeps to the standard, and tells what is left to be done. The document stays as it is. */
export async function saveStandard(app: AppWindow, standard: PrintCopy) {
  let saved: { location: string; report: StandardExportReport } | undefined;
  // X-4 gives `plan (PDF-X-4).pdf` for a document named `plan`; USPTO gives `plan (USPTO).pdf`,
  // without the prefix.
  const suffix = standard.standard === 'USPTO' ? 'USPTO' : `PDF-${standard.standard}`;
  await app.run(t('copie aux normes'), app =>
    saveCopy(app, {
      of: 'document',
      name: `${app.get(baseName)} (${suffix}).pdf`,
      make: app =>
        app.doc.build(undefined, {
          standard,
          title: app.get(baseName),
          signal: app.signal,
          onProgress: tellCopying(app, t('Création de la copie')),
        }),
      says(built, location) {
        if (built.standard) saved = { location, report: built.standard };
        return savedApart(built, t('Copie enregistrée'), t('Copie enregistrée : {saved}', { saved: location }));
      },
    }),
  );
  // Set once the action has been awaited, so the report does not open in the middle of it.
  if (saved) app.set(printCopies, { standardReport: saved });
}
