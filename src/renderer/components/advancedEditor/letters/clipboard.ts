/*
 * Runs cut, copy and paste from buttons on the text field that has the focus, after bringing the
 * focus back to the text where needed.
 */
import { t } from '../../../i18n';
import { say } from '../../../state/advancedEditor/editorUi';
import { mayCopy } from '../../../state/document/protection';
import type { AppWindow } from '../../../window/appWindow';
import { focusedElement, takesKeys } from '../../kit/keys/focus';
import { focusText } from '../../kit/typedBox/takeFocus';

/** The text that is being typed has the focus, wherever on a page it is. */
function enterText(app: AppWindow) {
  // Fields in the ribbon or title bar take keys too, but they aren't the text.
  const isInText = takesKeys(focusedElement()) && !focusedElement()?.closest('.ribbon, .title-bar');
  if (!isInText) focusText();
  const field = focusedElement();
  if (field && takesKeys(field) && !field.closest('.ribbon, .title-bar')) return field;
  say(app, t('Cliquez d’abord dans le texte.'));
  return null;
}

/**
 * The command acts on the focused selection, so the focus is settled first.
 */
export function copyText(app: AppWindow) {
  if (enterText(app) && mayCopy(app)) document.execCommand('copy');
}

export function cutText(app: AppWindow) {
  if (enterText(app) && mayCopy(app)) document.execCommand('cut');
}

/** As Ctrl+V does it: text alone. */
export async function pasteText(app: AppWindow) {
  if (!enterText(app)) return;
  // A refused or failed read counts as empty, and nothing is pasted.
  const text = await navigator.clipboard.readText().catch(() => '');
  // Asked again, because the focus may have moved during the wait.
  const field = text && enterText(app);
  if (!field) return;
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  // False when a handler has prevented the default and so pasted itself; inserting as well would
  // double the text.
  const isLeftToBrowser = field.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  if (isLeftToBrowser) document.execCommand('insertText', false, text);
}
