import type { AppWindow } from '../../window/appWindow';
import { addFiles } from '../files/incoming/addFiles';
import { convertFiles, type FileToConvert } from '../files/incoming/convertFiles';

/** Inserts the pages of files after the selected ones, or at the end. */
export const insertFiles = (app: AppWindow, files: readonly FileToConvert[]) =>
  app.run('conversion', async app => addFiles(app, await convertFiles(app, files, true)));
