import { formatSize } from '../../../shared/quantities';
import { units } from '../../i18n';

/** Nothing while it is unknown. `size` is in bytes. */
export const sizeText = (size: number | undefined) => (size === undefined ? '' : units(formatSize(size)));
