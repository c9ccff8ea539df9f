import { canRedo, canUndo, redo, undo } from '../../../core/document/history';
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

/** First what was typed in the open paragraph, then what was done before. Either way one sees what changes. */
function step(app: AppWindow, step: typeof undo, stepDocument: () => void) {
  const { typed } = app.get(textEditing);
  if (stepBackInBox(app, step)) return showTyped(app);
  if (typed && step(typed.history) !== typed.history) {
    stepBack(app, step);
    return showTyped(app);
  }
  finishTyping(app);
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
