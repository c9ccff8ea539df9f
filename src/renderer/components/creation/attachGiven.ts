import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { attachFiles } from '../attachments/attachFiles';
import { type FileToConvert, readToConvert } from './convertFiles';

export const attachGiven = (app: AppWindow, files: readonly FileToConvert[]) =>
  app.run(t('pièces jointes'), async app =>
    attachFiles(app, await Promise.all(files.map(file => readToConvert(app, file)))),
  );
