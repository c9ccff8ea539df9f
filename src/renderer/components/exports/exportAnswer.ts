import { t } from '../../i18n';
import type { Answer } from '../kit/Dialog';

/** What the dialogs of exports have in common. */
export interface ExportDialogProps<Choice> {
  pageCount: number;
  /** From 1: those that are selected in the window. */
  selected: readonly number[];
  /** The settings are stored then. */
  onExport(choice: Choice & { pages: readonly number[] }): void;
  onClose(): void;
  /** Opened from the options: it stores the settings, and exports nothing. */
  settingsOnly?: boolean;
}

/** Of such a dialog. */
export const exportAnswer = (settingsOnly: boolean, pages: readonly number[], give: () => void): Answer =>
  settingsOnly
    ? { label: t('Enregistrer les réglages'), give }
    : { label: t('Convertir…'), give, refusal: pages.length === 0 && t('Aucune page n’est choisie.') };
