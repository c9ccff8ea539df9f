// The keys of the window, in the order in which they are offered: the key tips; what holds in every field; the control
// that has the focus, or the menu or dialog on top; then all that nobody has taken.
import type { CommandId } from '../../commands';
import { t } from '../../i18n';
import { backstage, reading, shownEditor } from '../../state/frame/frame';
import { setStatus } from '../../state/frame/status';
import { endPassingSelection, selection } from '../../state/selection';
import { chooseTool } from '../../state/tools';
import { escapeZonePick } from '../../state/viewer/zonePick';
import type { AppWindow } from '../../window/appWindow';
import { cancelActions } from '../../window/runner';
import { commandForShortcut } from '../../window/shortcuts';
import { takeClipboardKey } from '../clipboard/clipboard';
import { followKeyTips } from '../keyTips/followKeyTips';
import { consume, focusedElement, takesKeys } from '../kit/keys/focus';
import { HOLDS_TYPING } from '../kit/keys/keepTyping';
import { focusViewer, scrollByKey } from '../kit/keys/viewerKeys';
import { followFieldSteps, stepInField } from './fieldSteps';
import { focusZone } from './focusZones';
import { openContextMenu } from './openContextMenu';

/** Left to a field, the browser would answer them. */
const EVERYWHERE: readonly CommandId[] = [
  'new',
  'open',
  'add',
  'close',
  'quit',
  'save',
  'saveAs',
  'print',
  'find',
  'folderSearch',
  'spellCheck',
];
/** Small print is enlarged while one fills it in. */
const WHILE_FILLING: readonly CommandId[] = ['zoomIn', 'zoomOut', 'zoom100', 'zoomWidth', 'zoomPage'];
const TEXT_TYPES = ['text', 'search', 'email', 'url', 'tel', 'password', 'textarea'];

export function followKeyboard(app: AppWindow) {
  const listening = new AbortController();
  const { signal } = listening;
  followKeyTips(app, signal);
  followFieldSteps(signal);
  addEventListener('keydown', press => takeKeyFirst(app, press), { capture: true, signal });
  addEventListener('keydown', press => takeKeyLast(app, press), { signal });
  addEventListener('selectstart', markFieldAlone, { signal });
  return () => listening.abort();
}

function takeKeyFirst(app: AppWindow, press: KeyboardEvent) {
  const { key, ctrlKey, altKey, shiftKey, target } = press;
  if (key === 'Tab' && ctrlKey && !altKey) {
    consume(press);
    return app.platform.tabs.cycle(shiftKey ? -1 : 1);
  }
  const id = commandForShortcut(press);
  if (id === 'manual') {
    consume(press);
    return app.command(id);
  }
  const editor = app.get(shownEditor);
  if (editor) return editor.takeKeyFirst(press);
  if (!id || !(target instanceof HTMLElement) || !takesKeys(target)) return;
  if (target.closest(`[aria-modal], .${HOLDS_TYPING}`)) return;
  const isOfForm = !!target.closest('.field-controls');
  if (isOfForm && WHILE_FILLING.includes(id)) {
    consume(press);
    return app.command(id);
  }
  const isUndo = id === 'undo' || id === 'redo';
  if (isUndo && stepInField(app, target, id)) return consume(press);
  const undoesDocument = isUndo && (!undoesTyping(target) || isOfForm);
  if (!undoesDocument && !EVERYWHERE.includes(id)) return;
  consume(press);
  // The user goes on writing a longer text after a save, or filling in a form.
  if (isOfForm || target instanceof HTMLTextAreaElement || target.isContentEditable) tellText(target);
  else target.blur();
  // What was typed in the field belongs to what is saved, also where Escape follows: it would come before a timeout. The
  // next keys are already for a search.
  if (undoesDocument || id === 'find') app.command(id);
  else queueMicrotask(() => app.command(id));
}

/** As leaving it does. A field that selects its text when one comes would lose it to the next letter. */
function tellText(field: HTMLElement) {
  const { selectionStart, selectionEnd } = field as HTMLInputElement;
  field.blur();
  field.focus({ preventScroll: true });
  if (typeof selectionStart === 'number') (field as HTMLInputElement).setSelectionRange(selectionStart, selectionEnd);
}

const undoesTyping = (field: HTMLElement) =>
  field.isContentEditable ||
  (TEXT_TYPES.includes((field as HTMLInputElement).type) && !field.closest('.ribbon-panel-frame, .status-bar'));

/** In a box to tick, a list or a field entered by Shift+click, Ctrl+A would mark all texts of the window. */
function markFieldAlone(start: Event) {
  if (start.target !== document.body) return;
  start.preventDefault();
  const field = focusedElement();
  if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) field.select();
}

function takeKeyLast(app: AppWindow, press: KeyboardEvent) {
  if (press.defaultPrevented) return;
  const editor = app.get(shownEditor);
  if (editor && press.key !== 'F6') return editor.takeKeyLast(press);
  if (press.key === 'Escape') return leave(app);
  if (isTaken(app, press)) press.preventDefault();
}

function isTaken(app: AppWindow, press: KeyboardEvent) {
  const { key, ctrlKey, altKey, shiftKey, target } = press;
  if (key === 'F6' && !ctrlKey && !altKey) {
    focusZone(shiftKey ? -1 : 1);
    return true;
  }
  if (takesKeys(target)) return false;
  if ((key === 'F10' && shiftKey && !ctrlKey && !altKey) || key === 'ContextMenu') {
    openContextMenu(app);
    return true;
  }
  if (takeClipboardKey(app, press)) return true;
  const id = commandForShortcut(press);
  if (id) app.command(id);
  return !!id || scrollByKey(app, press);
}

function leave(app: AppWindow) {
  if (escapeZonePick(app)) return setStatus(app, t('Tracé de la zone annulé.'));
  cancelActions(app, { sparesSaves: true });
  app.set(reading, { readingMode: false });
  if (app.get(backstage).shown) return app.set(backstage, { shown: null });
  chooseTool(app, 'select');
  app.set(selection, { comment: null, content: null, textBlock: null, objects: null });
  endPassingSelection(app);
  if (focusedElement()?.closest('.title-bar, .ribbon, .doc-tabs, .side-rail, .status-bar')) focusViewer();
}
