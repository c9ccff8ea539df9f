import { t } from '../../../i18n';

/** Why neither colour nor opacity is offered for a stamp that only its file can show. */
export const KEEPS_LOOK = t('Ce tampon vient d’un autre logiciel : il garde son aspect.');
