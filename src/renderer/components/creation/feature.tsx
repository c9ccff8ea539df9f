/*
 * Connects the creation of PDF files to the window through commands, a ribbon, options, dialogs
 * and choices for dropped files. A command or a drop may leave files in `creationUi`; the matching
 * dialog then appears, and its answer leads to one of the actions here or in the modules loaded on
 * demand. Converters and dialogs are imported late, so that the start of the window stays light.
 */
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import type { FileToConvert } from '../files/incoming/convertFiles';
import { IMPORT_FILTERS } from '../files/incoming/importFilters';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { creationUi } from './creationUi';
import { followDroppedFiles } from './dropFiles';
import { openAnyPaths } from './openAnyPaths';
import { profileRibbon } from './profiles/profileRibbon';

// What converts is loaded with the first file that needs it.
const images = () => import('./images');
const office = () => import('./officeToPdf');

/**
 * Inside, the imported function hides this one of the same name, so the call below is no
 * recursion. `joined` makes one document of all files instead of one of each.
 */
async function importFiles(app: AppWindow, files: readonly FileToConvert[], joined: boolean) {
  const { importFiles } = await import('./importFiles');
  await importFiles(app, files, { joined });
}

/**
 * The module exports its dialogs by name while a late dialog expects a default export, hence the
 * small wrapper. The three share one module, which is loaded once.
 */
const FilesToConvert = lateDialog(async () => ({ default: (await import('./dialogs')).FilesToConvert }));
const DroppedFiles = lateDialog(async () => ({ default: (await import('./dialogs')).DroppedFiles }));
const OfficePages = lateDialog(async () => ({ default: (await import('./dialogs')).OfficePages }));

export const creationFeature: Feature = {
  commands: {
    open: async app => openAnyPaths(app, await app.platform.pickPaths(t('Ouvrir'), IMPORT_FILTERS)),
    async fromFile(app) {
      const files = await app.platform.batch.pickFiles(t('Fichiers à convertir en PDF'), IMPORT_FILTERS);
      // A single file leaves nothing to join, so it skips the question. An empty pick does
      // nothing.
      if (files.length > 1) app.set(creationUi, { importChoice: files });
      else if (files.length === 1) await importFiles(app, files, false);
    },
    fromClipboard: async app => (await import('./fromClipboard')).fromClipboard(app),
    officeToPdf: async app => (await office()).officeToPdf(app),
    officeToPdfPages: async app => (await office()).officeToPdf(app, true),
    imagesToPdf: async app => (await images()).createFromImages(app),
    insertImages: async app => (await images()).insertImagePages(app),
  },
  ribbon: profileRibbon,
  options: { creation: async () => (await import('./profiles/ProfileOptions')).ProfileOptions },
  dialogs: {
    // Called as a component, since it uses a hook. While the field is null no late dialog is
    // drawn, and so its module isn't needed yet.
    filesToConvert: () => useSlice(creationUi).importChoice && <FilesToConvert />,
    droppedFiles: () => useSlice(creationUi).dropChoice && <DroppedFiles />,
    officePages: () => useSlice(creationUi).officeChoice && <OfficePages />,
  },
  dropChoices: {
    combine: { suits: (_app, { length }) => length > 1, run: (app, files) => importFiles(app, files, true) },
    open: { run: (app, files) => importFiles(app, files, false) },
    insert: {
      // Inserting changes the open document, so it isn't offered while `following` is set or when
      // the author denies assembly. Opening the files as documents of their own remains possible
      // then.
      suits: app => !app.get(documentState).following && !app.get(authorRights).assemblyDenied,
      run: async (app, files) => (await import('./insertFiles')).insertFiles(app, files),
    },
  },
  // Both listeners are handed to `allOff` together, so that they can be stopped as one.
  start: app =>
    allOff(
      app.platform.onOpenPaths(paths => void openAnyPaths(app, paths)),
      followDroppedFiles(app),
    ),
};
