import { canRedo, canUndo, type History, redo, undo } from '../../../core/document/history';
import { boxInHand, typedBox } from '../../state/advancedEditor/boxInHand';
import { isLookedAt, showInEditor } from '../../state/advancedEditor/editorView';
import { documentState } from '../../state/document/document';
import { textEditing } from '../../state/typing/textEditing';
import { finishTyping } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import { derive } from '../../window/slices';
import { roughBox } from '../textEditing/textPlace';
import { stepBack } from '../textEditing/typeParagraph';
import { placeOfBox } from './goTo';
import { stepBackInBox } from './objects/typeBox';
import { presentDocument, showStep } from './showStep';

/** Of what is being typed, and of all that was done since the editor was opened. */
export const historySteps = derive(
  ({ get }) => [
    get(documentState).canUndo,
    get(documentState).canRedo,
    get(textEditing).typed?.history ?? get(boxInHand).typed?.history,
  ],
  (undoable, redoable, typed) => ({
    undo: undoable || (!!typed && canUndo(typed)),
    redo: redoable || (!!typed && canRedo(typed)),
  }),
);

const allRedone = <State>(history: History<State>): History<State> =>
  canRedo(history) ? allRedone(redo(history)) : history;

/** What was typed in the open text and taken back can still be done again when that is closed: the document has it then. */
function keepUndone(app: AppWindow) {
  const [{ typed }, { typed: box }] = [app.get(textEditing), app.get(boxInHand)];
  if (typed) app.set(textEditing, { typed: { ...typed, history: allRedone(typed.history) } });
  if (box) app.set(boxInHand, { typed: { ...box, history: allRedone(box.history) } });
  const { snapshot } = app.get(documentState);
  finishTyping(app);
  if (app.get(documentState).snapshot !== snapshot) app.doc.undo();
}

/** First what was typed in the open paragraph, then what was done before. Either way one sees what changes. */
function step(app: AppWindow, step: typeof undo, stepDocument: () => void) {
  const { typed } = app.get(textEditing);
  if (stepBackInBox(app, step)) return showTyped(app);
  if (typed && step(typed.history) !== typed.history) {
    stepBack(app, step);
    return showTyped(app);
  }
  const history = typed?.history ?? app.get(boxInHand).typed?.history;
  const { canUndo: undoable, canRedo: redoable } = app.get(documentState);
  // One goes on typing where there is no further step. What was typed since has taken the place of what was undone.
  if (history && !(step === undo ? undoable : redoable && !canUndo(history))) return;
  if (history && canRedo(history)) keepUndone(app);
  else finishTyping(app);
  const before = presentDocument(app);
  stepDocument();
  void showStep(app, before);
}

export const undoInEditor = (app: AppWindow) => step(app, undo, app.doc.undo);
export const redoInEditor = (app: AppWindow) => step(app, redo, app.doc.redo);

/** The field shows its caret itself, unless it was scrolled out of view. */
function showTyped(app: AppWindow) {
  const { typed } = app.get(textEditing);
  const box = app.get(typedBox);
  const [pageId, place] = typed
    ? [typed.pageId, roughBox(typed.block, typed.history.present.edit)]
    : [box?.page, box && placeOfBox(app, box)];
  if (pageId && place && !isLookedAt(app, pageId, place)) showInEditor(app, pageId, place);
}
