import type { CommandId } from '../../commands';
import { editorUi } from '../../state/advancedEditor/editorUi';
import { advancedEditor } from '../../state/frame/frame';
import type { AppWindow } from '../../window/appWindow';
import { commandForShortcut } from '../../window/shortcuts';
import { openContextMenu } from '../frame/openContextMenu';
import { consume, focusedElement, isModal, takesKeys, topOverlay } from '../kit/keys/focus';
import { HOLDS_TYPING } from '../kit/keys/keepTyping';
import { focusViewer } from '../kit/keys/viewerKeys';
import { focusText } from '../kit/typedBox/takeFocus';
import { drawByKey } from './objects/draw';
import { enterText } from './paragraphs/enterText';
import { runTool } from './tools';

const WITH_CTRL: Readonly<Record<string, string>> = {
  s: 'save',
  p: 'print',
  h: 'replace',
  f: 'replace',
  g: 'bold',
  z: 'undo',
  y: 'redo',
};
const WITH_CTRL_AND_SHIFT: Readonly<Record<string, string>> = {
  z: 'redo',
  '>': 'growFont',
  '<': 'shrinkFont',
  Period: 'growFont',
  Comma: 'shrinkFont',
};

function toolFor({ key, code, ctrlKey, altKey, shiftKey }: KeyboardEvent) {
  // In the window it goes on with its search.
  if (key === 'F3' && !ctrlKey && !altKey) return 'replace';
  if (!ctrlKey || altKey) return undefined;
  return shiftKey
    ? (WITH_CTRL_AND_SHIFT[key.toLowerCase()] ?? WITH_CTRL_AND_SHIFT[code])
    : WITH_CTRL[key.toLowerCase()];
}

/** Commands whose keys also work in a dialog of the editor. */
const FROM_DIALOGS = ['save', 'print', 'replace'];

/** Commands that write, and go through what is written. */
const LEFT_TO_FIELDS: readonly CommandId[] = [
  'selectAll',
  'deselectAll',
  'delete',
  'undo',
  'redo',
  'firstPage',
  'previousPage',
  'nextPage',
  'lastPage',
];

/** The keys of the window belong to the editor: none reaches what lies behind it. */
export function takeKeyFirst(app: AppWindow, press: KeyboardEvent) {
  // `lateInput` has them, or they wait for a text that is about to open.
  if (app.get(advancedEditor).closing || focusedElement()?.matches(`.${HOLDS_TYPING}`)) return;
  const { dialog, drawing } = app.get(editorUi);
  const isInDialog = isModal();
  // A question, say.
  if (isInDialog && !(dialog && topOverlay()?.closest('.advanced-editor'))) return;
  if (press.key === 'Escape' && drawing && !isInDialog) app.set(editorUi, { drawing: null, message: '' });

  const tool = toolFor(press);
  if (!tool || (isInDialog ? !FROM_DIALOGS.includes(tool) : isOfField(press.target, tool))) return;
  consume(press);
  if (isInDialog) app.set(editorUi, { dialog: null });
  runTool(app, tool);
}

/** The size in a ribbon's field has its own undo, unlike a text on the page. */
const isOfField = (target: EventTarget | null, tool: string) =>
  (tool === 'undo' || tool === 'redo') && takesKeys(target) && !(target as Element).closest('.viewer');

/** What nobody has taken. */
export function takeKeyLast(app: AppWindow, press: KeyboardEvent) {
  if (app.get(advancedEditor).closing) return;
  const { key, shiftKey, ctrlKey, altKey, target } = press;
  if (key === 'Escape') {
    // To what is being typed, else to the pages.
    if (!focusedElement()?.closest('.viewer') && !focusText()) focusViewer();
    return;
  }
  if (key === 'Enter' && !ctrlKey && !altKey && (focusedElement()?.matches('.viewer') ?? true)) {
    press.preventDefault();
    if (app.get(editorUi).drawing) drawByKey(app);
    else void enterText(app);
    return;
  }
  // With AltGr one writes.
  const id = takesKeys(target) && altKey ? undefined : commandForShortcut(press);
  if (id && !(takesKeys(target) && LEFT_TO_FIELDS.includes(id))) {
    press.preventDefault();
    if (id !== 'delete') app.command(id);
  } else if ((key === 'F10' && shiftKey && !ctrlKey && !altKey) || key === 'ContextMenu') {
    press.preventDefault();
    openContextMenu(app);
  } else if (!focusedElement()) focusViewer();
}
