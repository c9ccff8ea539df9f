import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

/** What keeps zones to redact, comments and links on their words. The feature that corrects texts brings it. */
export const markKeeper = defineSlice({ settle: null as (() => Promise<void> | undefined) | null });

/**
 * Until all marks lie on their words again, after a text has changed: nothing is written of the document before. There is
 * nothing to wait for when they do already.
 */
export const marksSettled = (app: AppWindow) => app.get(markKeeper).settle?.();

export const marksWidened = t(
  'Caviardage : des mots marqués ont quitté leur zone avec la modification du texte. Tout leur paragraphe est maintenant marqué.',
);
