/*
 * Reads the given files within a labelled run of the window, then passes them to `attachFiles`.
 */
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { type FileToConvert, readAll } from '../files/incoming/convertFiles';
import { attachFiles } from './attachFiles';

export const attachGiven = (app: AppWindow, files: readonly FileToConvert[]) =>
  app.run(t('pièces jointes'), async app => attachFiles(app, await readAll(app, files)));
