import { type Point, vectorBetween } from '../../../core/geometry/geometry';
import { textEditing } from '../../state/typing/textEditing';
import type { AppWindow } from '../../window/appWindow';
import { followPointer } from '../kit/gestures/followPointer';
import { selectUpTo } from '../kit/typedBox/boxPlaces';
import { wordAt } from './selectToReplace';
import { typedField } from './typedField';
import { selectTyped } from './typeParagraph';

/** Within this time and distance, a second press belongs to the first one. */
const [TWICE_MS, TWICE_PX] = [500, 4];

interface TextPress {
  press: PointerEvent;
  /** Covers the page. */
  layer: Element;
  /** How far the text stood already from where the user has seen it, in pixels. */
  moved: Point;
}

/**
 * The press that has opened a text goes on to select in it, and a second one takes the word. The text may move meanwhile:
 * what the pointer does counts from where it was seen.
 */
export function selectByPress(app: AppWindow, { press, layer, moved }: TextPress) {
  function placeOfField(): Point {
    const [field, sheet] = [typedField(), layer].map(element => element?.getBoundingClientRect());
    return [(field?.left ?? 0) - (sheet?.left ?? 0), (field?.top ?? 0) - (sheet?.top ?? 0)];
  }
  const [left, top] = placeOfField();
  const sinceSeen = () => vectorBetween([left - moved[0], top - moved[1]], placeOfField());

  followPointer(press, {
    move({ clientX, clientY }) {
      const field = typedField();
      const [dx, dy] = sinceSeen();
      if (field) selectUpTo(field, clientX + dx, clientY + dy);
    },
  });

  function pressAgain(again: PointerEvent) {
    const distance = Math.hypot(again.clientX - press.clientX, again.clientY - press.clientY);
    if (again.button !== 0 || distance > TWICE_PX || again.timeStamp - press.timeStamp > TWICE_MS) return;
    // The browser knows best which word is under the pointer, while it is there.
    if (!typedField() || Math.hypot(...sinceSeen()) < 1) return;
    again.preventDefault();
    again.stopImmediatePropagation();
    selectWord(app);
  }
  addEventListener('pointerdown', pressAgain, { capture: true, once: true });
}

function selectWord(app: AppWindow) {
  const { edit, selected } = app.get(textEditing).typed?.history.present ?? {};
  if (edit && selected) selectTyped(app, wordAt(edit.text, selected[0]));
}
