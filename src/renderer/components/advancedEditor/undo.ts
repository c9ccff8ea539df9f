import { canRedo, canUndo, redo, undo } from '../../../core/document/history';
import { boxInHand } from '../../state/advancedEditor/boxInHand';
import { documentState } from '../../state/document/document';
import { textEditing } from '../../state/typing/textEditing';
import { finishTyping } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import { derive } from '../../window/slices';
import { stepBack } from '../textEditing/typeParagraph';
import { stepBackInBox } from './objects/typeBox';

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

/** First what was typed in the open paragraph, then what was done before. */
export function undoInEditor(app: AppWindow) {
  if (stepBackInBox(app, undo)) return;
  const { typed } = app.get(textEditing);
  if (typed && canUndo(typed.history)) return stepBack(app, undo);
  finishTyping(app);
  app.doc.undo();
}

export function redoInEditor(app: AppWindow) {
  if (stepBackInBox(app, redo)) return;
  const { typed } = app.get(textEditing);
  if (typed && canRedo(typed.history)) return stepBack(app, redo);
  finishTyping(app);
  app.doc.redo();
}
