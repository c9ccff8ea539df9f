import { t } from '../../i18n';
import type { Answer } from '../kit/dialogs/Dialog';

type ExportAnswer = Pick<Answer, 'give' | 'refusal' | 'autoFocus'> & { label?: string };

/** The button of an export's dialog, which may only store its settings. */
export const exportAnswer = (settingsOnly: boolean, answer: ExportAnswer): Answer =>
  settingsOnly
    ? { ...answer, label: t('Enregistrer les réglages'), refusal: null }
    : { label: t('Convertir…'), ...answer };

export const refuseNone = (pages: readonly number[]) => pages.length === 0 && t('Aucune page n’est choisie.');
