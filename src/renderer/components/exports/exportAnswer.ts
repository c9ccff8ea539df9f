import { t } from '../../i18n';
import type { Answer } from '../kit/Dialog';

/** The button of an export's dialog, which may only store its settings. */
export const exportAnswer = (settingsOnly: boolean, pages: readonly number[], give: () => void): Answer =>
  settingsOnly
    ? { label: t('Enregistrer les réglages'), give }
    : { label: t('Convertir…'), give, refusal: pages.length === 0 && t('Aucune page n’est choisie.') };
