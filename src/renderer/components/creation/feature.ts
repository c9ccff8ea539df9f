/*
 * Offers the commands that create PDF files, hosts the dialogs that ask about files, and listens
 * from the start for paths from the system and for dropped files. Commands either act directly or
 * put files into `creationUi`, whose dialogs then carry on. The converters are imported inside the
 * commands, so starting the window doesn't load them.
 */
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import type { Feature } from '../../window/feature';
import { IMPORT_FILTERS } from '../files/incoming/importFilters';
import { creationUi } from './creationUi';
import { DroppedFilesHost, FilesToConvertHost, OfficePagesHost } from './dialogs';
import { followDroppedFiles } from './dropFiles';
import { openAnyPaths } from './openAnyPaths';

// What converts is loaded with the first file that needs it.
const images = () => import('./images');
const office = () => import('./officeToPdf');

export const creationFeature: Feature = {
  commands: {
    open: async app => openAnyPaths(app, await app.platform.pickPaths(t('Ouvrir'), IMPORT_FILTERS)),
    async fromFile(app) {
      const files = await app.platform.batch.pickFiles(t('Fichiers à convertir en PDF'), IMPORT_FILTERS);
      // Several files raise the question whether to join them. One is converted directly, and an
      // empty pick, as after cancelling, does nothing.
      if (files.length > 1) app.set(creationUi, { importChoice: files });
      else if (files.length === 1) await (await import('./importFiles')).importFiles(app, files);
    },
    fromClipboard: async app => (await import('./fromClipboard')).fromClipboard(app),
    officeToPdf: async app => (await office()).officeToPdf(app),
    officeToPdfPages: async app => (await office()).officeToPdf(app, true),
    imagesToPdf: async app => (await images()).createFromImages(app),
    insertImages: async app => (await images()).insertImagePages(app),
  },
  dialogs: { filesToConvert: FilesToConvertHost, droppedFiles: DroppedFilesHost, officePages: OfficePagesHost },
  start: app =>
    allOff(
      app.platform.onOpenPaths(paths => void openAnyPaths(app, paths)),
      followDroppedFiles(app),
    ),
};
