import { t } from '../../i18n';
import { settleCome } from '../../state/advancedEditor/settleCome';
import { setStatus } from '../../state/frame/status';
import { deletable } from '../../state/selection';
import { textEditing } from '../../state/typing/textEditing';
import { fetchWords } from '../../text/plugTextSources';
import type { AppWindow } from '../../window/appWindow';
import { commandForShortcut } from '../../window/shortcuts';
import { hasViewerKeys } from '../kit/keys/viewerKeys';

/**
 * Who takes a text for open that isn't types on: letters would be lost unsaid, spaces would scroll, and Ctrl+A with Delete
 * would take the pages.
 */
function refuseStrayKeys(app: AppWindow, signal: AbortSignal) {
  function takeKey(press: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey, shiftKey } = press;
    const { typed, awaited, pendingOpen } = app.get(textEditing);
    if (press.defaultPrevented || typed || awaited || pendingOpen || !hasViewerKeys(app)) return;
    // With AltGr one writes, too.
    const isLetter = key.length === 1 && !metaKey && ctrlKey === altKey && !commandForShortcut(press);
    const takesAll = key.toLowerCase() === 'a' && ctrlKey && !altKey && !shiftKey;
    const takesPages = /^(Delete|Backspace)$/.test(key) && app.get(deletable) === 'pages';
    if (!isLetter && !takesAll && !takesPages) return;
    press.preventDefault();
    setStatus(app, t('Cliquez d’abord dans le texte.'));
  }
  // Before the window's own keys.
  document.addEventListener('keydown', takeKey, { signal });
}

/** What « Modifier le texte » needs from its first use on. */
export function beginEditing(app: AppWindow, signal: AbortSignal) {
  // Without them now, a pasted text asks for them again.
  void fetchWords().catch(() => undefined);
  if (signal.aborted) return;
  refuseStrayKeys(app, signal);
  void settleCome(app, t('Modifier le texte'));
}
