import { finishTyping, giveUpTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { focusViewer } from '../keys/viewerKeys';

/** Ctrl+Enter keeps what was typed, and Escape gives it up, unless it `keeps` it too. */
export function leaveByKey(app: AppWindow, press: KeyboardEvent, keeps = false) {
  const { key, ctrlKey, isComposing } = press;
  const end = key === 'Escape' ? (keeps ? finishTyping : giveUpTyping) : key === 'Enter' && ctrlKey && finishTyping;
  if (!end || isComposing) return false;
  press.preventDefault();
  end(app);
  focusViewer();
  return true;
}
