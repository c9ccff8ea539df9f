import { formatSize } from '../../../shared/quantities';
import { units } from '../../i18n';

export const sizeText = (size: number | undefined) => (size === undefined ? '' : units(formatSize(size)));
