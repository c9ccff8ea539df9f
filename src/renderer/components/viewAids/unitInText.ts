import { UNIT_LABELS, type Unit } from '../../../core/geometry/lengths';
import { lang, t } from '../../i18n';

/** The name of a unit within a sentence. German keeps its capital. */
export const unitInText = (unit: Unit) => (lang === 'de' ? t(UNIT_LABELS[unit]) : t(UNIT_LABELS[unit]).toLowerCase());
