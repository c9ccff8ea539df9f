import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

/** What keeps marked words under their marks. The feature of redaction brings it. */
export const markKeeper = defineSlice({ settle: null as (() => Promise<void> | undefined) | null });

/**
 * Until all words that were marked are so again, after a text has changed: nothing is written of the document before.
 * There is nothing to wait for when they are already.
 */
export const marksSettled = (app: AppWindow) => app.get(markKeeper).settle?.();

export const marksWidened = t(
  'Caviardage : des mots marqués ont quitté leur zone avec la modification du texte. Tout leur paragraphe est maintenant marqué.',
);
