import { isNamedPdf } from '../../../../shared/fileName';
import { loadOpenMode } from '../../../state/frame/tabs';
import type { AppWindow } from '../../../window/appWindow';
import { onlyOnce } from './onlyOnce';

/** A PDF comes into another tab, even if this one is free: the dialog stays. */
export async function openResult(app: AppWindow, location: string) {
  const { batch, tabs } = app.platform;
  if (!isNamedPdf({ name: location })) return batch.openDataFile(location);
  await onlyOnce(
    app,
    [location],
    path => ({ path }),
    async wanted => {
      if (wanted.length) await tabs.openPaths(wanted, loadOpenMode());
    },
  );
}
