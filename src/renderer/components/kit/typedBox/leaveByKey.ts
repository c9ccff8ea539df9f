import { dropTyping, finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { focusViewer } from '../viewerKeys';

/** Escape gives up what was typed, Ctrl+Enter keeps it. */
export function leaveByKey(app: AppWindow, press: KeyboardEvent) {
  const { key, ctrlKey, isComposing } = press;
  const end = key === 'Escape' ? dropTyping : key === 'Enter' && ctrlKey && finishTyping;
  if (!end || isComposing) return false;
  press.preventDefault();
  end(app);
  focusViewer();
  return true;
}
