/*
 * Offers the spelling options and loads the underlining only when an editable element first gets
 * the focus, then passes its result to the platform's spell menu.
 */
import type { Feature } from '../../window/feature';

export const spellingFeature: Feature = {
  options: { spelling: async () => (await import('./options/SpellOptions')).SpellOptions },
  start(app) {
    const wake = ({ target }: Event) => {
      if (!(target as Element).matches?.('input, textarea, [contenteditable]')) return;
      removeEventListener('focusin', wake);
      void import('./underline/startUnderline').then(({ startUnderline }) => app.platform.spellMenu(startUnderline()));
    };
    addEventListener('focusin', wake);
    return () => removeEventListener('focusin', wake);
  },
};
