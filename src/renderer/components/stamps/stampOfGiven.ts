import { t } from '../../i18n';
import { stampFromFile } from '../../pdf/pictures/stampFiles';
import type { AppWindow } from '../../window/appWindow';
import { type FileToConvert, readAll } from '../files/incoming/convertFiles';
import { takesSaved } from '../files/incoming/takesSaved';
import { addStamp, tellNewStamp } from './stampActions';

/** A stamp of a given file, which can be set on a page at once. */
export const stampOfGiven = (app: AppWindow, files: readonly FileToConvert[]) =>
  app.run(t('tampon'), async app => {
    const [file] = await readAll(app, files);
    if (!file || !(await takesSaved(app, [file]))) return;
    const stamp = await stampFromFile(file.name, file.bytes);
    await addStamp(app, stamp);
    tellNewStamp(app, stamp);
  });
