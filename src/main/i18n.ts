import { fill, type Translate } from '../core/i18n';

export const t: Translate = fill;
