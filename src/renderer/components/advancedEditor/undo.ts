import { canRedo, canUndo, redo, undo } from '../../../core/document/history';
import { textEditing } from '../../state/typing/textEditing';
import { finishTyping } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import { stepBack } from '../textEditing/typeParagraph';
import { stepBackInBox } from './objects/typeBox';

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
