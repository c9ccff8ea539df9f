import { t } from '../../../i18n';
import { setNotice } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { sizeText } from '../../kit/sizeText';

/** Of one that is put into a document, in bytes. A save holds all of it in memory, several times. */
export const LARGEST_FILE = 250 * 1024 ** 2;

export function tellTooLarge(app: AppWindow, name: string, size: number, most = LARGEST_FILE) {
  const [shown, limit] = [size, most].map(sizeText);
  setNotice(app, t('« {name} » est trop volumineux ({shown}, au plus {limit}).', { name, shown, limit }));
}
