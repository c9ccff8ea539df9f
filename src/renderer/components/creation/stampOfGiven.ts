import { t } from '../../i18n';
import { stampFromFile } from '../../pdf/stampFiles';
import { setStatus } from '../../state/status';
import { toolSettings } from '../../state/tools';
import type { AppWindow } from '../../window/appWindow';
import { addStamp } from '../stamps/stampActions';
import { type FileToConvert, readAll } from './convertFiles';

/** It can be set on a page at once. */
export const stampOfGiven = (app: AppWindow, files: readonly FileToConvert[]) =>
  app.run(t('tampon'), async app => {
    const [file] = await readAll(app, files);
    if (!file) return;
    const stamp = await stampFromFile(file.name, file.bytes);
    await addStamp(app, stamp);
    // Otherwise it has been said why there can be no comment.
    if (app.get(toolSettings).tool === 'stamp')
      setStatus(app, t('Tampon « {label} » créé : cliquez sur une page pour l’apposer.', { label: stamp.label }));
  });
