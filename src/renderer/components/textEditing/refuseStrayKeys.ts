import { t } from '../../i18n';
import { setStatus } from '../../state/frame/status';
import { deletable } from '../../state/selection';
import { textEditing, textEditUi } from '../../state/typing/textEditing';
import type { AppWindow } from '../../window/appWindow';
import { commandForShortcut } from '../../window/shortcuts';
import { during } from '../../window/slices';
import { hasViewerKeys } from '../kit/keys/viewerKeys';

/**
 * Who takes a text for open that isn't types on: letters would be lost unsaid, spaces would scroll, and Ctrl+A with Delete
 * would take the pages.
 */
export const refuseStrayKeys = (app: AppWindow) =>
  during(
    app,
    textEditUi,
    ({ active }) => active,
    (_, signal) => {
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
    },
  );
