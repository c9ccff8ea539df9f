import { formatSize } from '../../../../shared/quantities';
import { t, units } from '../../../i18n';
import { setNotice } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';

/** Of one that is put into a document, in bytes. A save holds all of it in memory, several times. */
export const LARGEST_FILE = 250 * 1024 ** 2;

export function tellTooLarge(app: AppWindow, name: string, size: number, most = LARGEST_FILE) {
  const [shown, limit] = [size, most].map(bytes => units(formatSize(bytes)));
  setNotice(app, t('« {name} » est trop volumineux ({shown}, au plus {limit}).', { name, shown, limit }));
}
