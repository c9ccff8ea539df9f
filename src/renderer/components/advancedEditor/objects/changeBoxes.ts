// What is done with added boxes. Each change is one step of undo.
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { boxInHand, heldBox } from '../../../state/advancedEditor/boxInHand';
import { additions, changeExtras, editorUi, selectedBox } from '../../../state/advancedEditor/editorUi';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { returnToText } from '../../kit/typedBox/takeFocus';
import { goBox } from '../goTo';
import { selectBox } from './selectBox';
import { changeTypedBox } from './typeBox';

/**
 * Typing is ended first, so that the new box is added to extras that already hold what was typed.
 * The box must be in the list before it is selected and gone to.
 */
export function addBox(app: AppWindow, box: ExtraBox) {
  finishTyping(app);
  changeExtras(app, extras => ({ ...extras, boxes: [...extras.boxes, box] }));
  selectBox(app, box);
  goBox(app, box);
}

/** Changes a box, unless it has been removed meanwhile. */
export function changeBox(app: AppWindow, id: string, change: (box: ExtraBox) => ExtraBox) {
  const { typed } = app.get(boxInHand);
  // The box being typed in is changed through its typing session, not in the stored list, and the
  // focus then goes back to its text.
  if (typed?.before.id === id) {
    changeTypedBox(app, box => change(box) as typeof box);
    return returnToText();
  }
  changeExtras(app, extras => {
    const before = extras.boxes.find(box => box.id === id);
    const after = before && change(before);
    // Returning the same extras means nothing has changed: this covers a box that is gone and a
    // choice equal to the present one, such as size 12 on a box already at 12.
    if (!after || JSON.stringify(after) === JSON.stringify(before)) return extras;
    return { ...extras, boxes: extras.boxes.map(box => (box === before ? after : box)) };
  });
}

/** Of the selected one, if it is of this kind. */
export function changeSelected<Kind extends ExtraBox['kind']>(
  app: AppWindow,
  kind: Kind,
  change: (box: Extract<ExtraBox, { kind: Kind }>) => ExtraBox,
) {
  const box = app.get(selectedBox);
  if (box?.kind === kind) changeBox(app, box.id, box => change(box as Extract<ExtraBox, { kind: Kind }>));
}

export function removeBox(app: AppWindow, id: string) {
  finishTyping(app);
  // The box in hand and the selection are let go before the box leaves the list, so neither points
  // to a box that no longer exists.
  if (app.get(heldBox)?.id === id) app.set(boxInHand, { dragged: null });
  if (app.get(editorUi).box === id) app.set(editorUi, { box: null, cell: null });
  // An unknown id returns the same extras, as filter would make a new array even with nothing to
  // remove.
  changeExtras(app, extras =>
    extras.boxes.some(box => box.id === id) ? { ...extras, boxes: extras.boxes.filter(box => box.id !== id) } : extras,
  );
}

export function removeSelectedBox(app: AppWindow) {
  const box = app.get(selectedBox);
  if (box) removeBox(app, box.id);
}

export const boxesOn = (app: AppWindow, pageId: string) =>
  app.get(additions).boxes.filter(({ page }) => page === pageId);
