/*
 * Runs as one action of the window: `readAll` must finish with the files before they are attached.
 */
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { attachFiles } from '../attachments/attachFiles';
import { type FileToConvert, readAll } from '../files/incoming/convertFiles';

export const attachGiven = (app: AppWindow, files: readonly FileToConvert[]) =>
  app.run(t('pièces jointes'), async app => attachFiles(app, await readAll(app, files)));
