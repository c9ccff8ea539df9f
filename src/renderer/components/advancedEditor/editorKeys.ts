import { editorUi } from '../../state/advancedEditor/editorUi';
import type { AppWindow } from '../../window/appWindow';
import { consume, isModal } from '../kit/focus';
import { runTool } from './tools';

const WITH_CTRL: Readonly<Record<string, string>> = {
  s: 'save',
  p: 'print',
  h: 'replace',
  z: 'undo',
  y: 'redo',
};

/** The keys of the window belong to the editor while it is there. */
export function followEditorKeys(app: AppWindow) {
  const listening = new AbortController();
  const { signal } = listening;
  function takeKey(press: KeyboardEvent) {
    const { key, ctrlKey, altKey, shiftKey } = press;
    if (isModal()) return;
    if (key === 'Escape' && app.get(editorUi).drawing) return app.set(editorUi, { drawing: null, message: '' });
    const tool = ctrlKey && !altKey && !shiftKey && WITH_CTRL[key.toLowerCase()];
    if (!tool) return;
    consume(press);
    runTool(app, tool);
  }
  addEventListener('keydown', takeKey, { capture: true, signal });
  return () => listening.abort();
}
