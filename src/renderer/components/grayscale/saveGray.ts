/*
 * Exports through saveCopy with two functions: one builds the gray file under the progress and the
 * abort signal of the action, the other words the closing message from what the build reports.
 */
import type { BuildResult } from '../../../core/build/build';
import { t } from '../../i18n';
import { baseName } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { nextSentence, savedApart } from '../files/saving/leftOut';
import { saveCopy } from '../files/saving/saveCopy';

/** Saves a copy of the document without its colours. The document itself keeps them. */
export const saveGray = (app: AppWindow) =>
  app.run(t('niveaux de gris'), app =>
    saveCopy(app, {
      of: 'document',
      name: `${app.get(baseName)} (gris).pdf`,
      make: makeGray,
      says: whatWasSaved,
    }),
  );

function makeGray(app: ActionWindow) {
  setStatus(app, t('Conversion en niveaux de gris…'));
  return app.doc.build(undefined, {
    isGray: true,
    title: app.get(baseName),
    signal: app.signal,
    onProgress: app.track(t('Niveaux de gris')),
  });
}

function whatWasSaved(built: BuildResult, location: string) {
  // A build without a report on the graying counts as nothing skipped and no colours kept.
  const { skipped = 0, keepsColors } = built.grayed ?? {};
  // With 2 images skipped, the remark follows the location in brackets and brings its own leading
  // space; with 0 nothing is added.
  const x = skipped ? t(' ({skipped} image(s) dans un format non converti, laissée(s) en couleur)', { skipped }) : '';
  const done = t('Copie en niveaux de gris enregistrée : {location}{x}', { location, x });
  const said = savedApart(built, t('Copie en niveaux de gris enregistrée'), done);
  const kept = t('Les dégradés, les tons directs et certaines petites images gardent leurs couleurs.');
  return keepsColors ? nextSentence(said, kept) : said;
}
