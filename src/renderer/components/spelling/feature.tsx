/*
 * Registers the spelling command, its dialog and its options, each loaded only when needed. The
 * dialog is shown as long as the shared state holds a speller, and closing it clears that state.
 * Underlining starts with the first focus on an editable element.
 */
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { spellCheckUi } from './spellCheckUi';

const SpellCheck = lateDialog(() => import('./check/SpellCheck'));

function SpellCheckHost() {
  const app = useAppWindow();
  const { speller } = useSlice(spellCheckUi);
  return speller && <SpellCheck speller={speller} onClose={() => app.set(spellCheckUi, { speller: null })} />;
}

export const spellingFeature: Feature = {
  commands: { spellCheck: async app => (await import('./check/beginCheck')).beginCheck(app) },
  dialogs: { spellCheck: SpellCheckHost },
  options: { spelling: async () => (await import('./options/SpellOptions')).SpellOptions },
  start(app) {
    // Nobody needs a speller before he types.
    const wake = ({ target }: Event) => {
      if (!(target as Element).matches?.('input, textarea, [contenteditable]')) return;
      // Removed before the import starts, so that another focus during the loading doesn't start
      // the underlining twice.
      removeEventListener('focusin', wake);
      void import('./underline/startUnderline').then(({ startUnderline }) => startUnderline(app));
    };
    addEventListener('focusin', wake);
    return () => removeEventListener('focusin', wake);
  },
};
