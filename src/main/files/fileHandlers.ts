import { isAbsolute } from 'node:path';
import type { FileFilter, fileMembers } from '../../bridge/files';
import { t } from '../i18n';
import type { PageHandlers } from '../shell/serve';
import type { Dialogs, OpenFiles, View } from '../shell/shell';
import type { RunTool } from '../tools/runTool';
import { choosePlaces } from './choosePlaces';
import { editExternally } from './editExternally';
import { fileContent } from './fileContent';
import { fileFacts, isMissing } from './fileFacts';
import { imageEditor } from './imageEditor';
import { createImagePicker } from './imagePicker';
import { inTime } from './inTime';
import { openAttachment, openDataFile, openExternal, openLinkedFile, showFolder, showInFolder } from './openOutside';
import { checkPageRead, mayPageRead } from './pageAccess';
import { createPreparedFiles } from './preparedFiles';
import { readFiles } from './readPdf';

/** In ms. Whoever wants to open the file learns there that its server doesn't answer. */
const LONGEST_SEARCH = 3000;

/** Every dialog belongs to the window of the page that asks; without one it counts as cancelled. */
export function createFileHandlers(
  dialogs: Dialogs,
  refuseFollower: (page: View) => void,
  runTool?: RunTool,
  /** Who replaces the file of his own document is known by its path. */
  pathInPage = async (_page: View, path: string) => path,
): PageHandlers<typeof fileMembers> {
  const pickPaths = async ({ window }: View, ask: OpenFiles) => (window ? dialogs.openFiles(window, ask) : []);
  const prepared = createPreparedFiles();
  const pickImages = createImagePicker(dialogs, runTool);

  return {
    openPdfs: async ({ view }, title, several, folder) =>
      readFiles(await pickPaths(view, { title, filters: [pdfFilter()], several, ...startIn(folder) })),
    openFiles: async ({ view }, title, filters, several, folder) =>
      readFiles(await pickPaths(view, { title, filters, several, ...startIn(folder) })),
    pickImages: ({ view }, title, extensions, several) => pickImages(view, { title, extensions, several }),
    pickPaths: ({ view }, title, filters, several, folder) =>
      pickPaths(view, { title, filters, several, ...startIn(folder) }),
    pickFolder: async ({ view: { window } }, title, folder) =>
      window ? dialogs.pickFolder(window, { title, ...startIn(folder) }) : null,
    async chooseSavePath({ view }, proposed, filters = [pdfFilter()]) {
      const chosen = view.window && (await dialogs.saveFile(view.window, { proposed, filters }));
      return chosen && pathInPage(view, chosen);
    },

    async prepareFiles({ view }, title, names, folder) {
      refuseFollower(view);
      const chosen = view.window && (await choosePlaces(dialogs, view.window, { title, ...startIn(folder) }, names));
      return chosen ? prepared.begin(view, chosen) : null;
    },
    addToFile: ({ view }, token, index, bytes) => prepared.add(view, token, index, bytes),
    placeFiles: ({ view }, token) => prepared.place(view, token),
    dropFiles: ({ view }, token) => prepared.drop(view, token),

    readFiles: (_caller, paths) => readFiles(paths),
    fileContent: async (_caller, path) => ((await mayPageRead(path)) ? fileContent(path) : 'broken'),
    fileInfo: (_caller, paths) =>
      Promise.all(paths.map(async path => ((await mayPageRead(path)) ? fileFacts(path) : null))),
    missingFiles: (_caller, paths) =>
      Promise.all(paths.map(path => inTime(isMissing(path), LONGEST_SEARCH).catch(() => false))),

    async showInFolder(_caller, path) {
      await checkPageRead(path);
      await showInFolder(path);
    },
    showFolder: (_caller, folder) => showFolder(folder),
    openAttachment: (_caller, name, bytes, added) => openAttachment(name, bytes, added),
    async openLinkedFile(_caller, path, added) {
      await checkPageRead(path);
      await openLinkedFile(path, added);
    },
    async openDataFile(_caller, path) {
      await checkPageRead(path);
      await openDataFile(path);
    },
    async editImageExternal({ view, signal }, name, bytes, named) {
      const program = await imageEditor(dialogs, view.window, named);
      return program === null ? null : editExternally(name, bytes, program, signal);
    },
    openExternal: (_caller, address) => openExternal(address),
  };
}

const pdfFilter = (): FileFilter => ({ name: t('Documents PDF'), extensions: ['pdf'] });
const startIn = (folder?: string) => (folder && isAbsolute(folder) ? { folder } : {});
