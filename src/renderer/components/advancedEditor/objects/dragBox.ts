/*
 * Moves or resizes an added box with the pointer. While the drag lasts, the result is only shown,
 * as the dragged box in boxInHand, and the stored box stays as it was. At the end the same
 * computation is made once more and stored through changeBox, so a whole drag is one change.
 */
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { movedBox, resizedBox } from '../../../../core/advancedEditor/additions/placeBox';
import { heldTexts } from '../../../../core/advancedEditor/layout/typedPart';
import type { Point } from '../../../../core/geometry/geometry';
import { advancedPrefs, gridStep } from '../../../state/advancedEditor/advancedPrefs';
import { boxInHand } from '../../../state/advancedEditor/boxInHand';
import { additions } from '../../../state/advancedEditor/editorUi';
import type { AppWindow } from '../../../window/appWindow';
import { followDrag } from '../../kit/gestures/followDrag';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { pageDrag } from '../../kit/placed/pageDrag';
import type { PlacedPress } from '../../kit/placed/placedEvents';
import { changeBox } from './changeBoxes';
import { displayFrame } from './displayFrame';
import { onItsPage } from './onItsPage';

/**
 * Undefined means that the box follows the pointer without a grid.
 */
function stepOf(app: AppWindow) {
  const prefs = app.get(advancedPrefs);
  return prefs.snap ? gridStep(prefs) : undefined;
}

/** By its corner it is resized, by all else it is moved. */
export function dragBox(app: AppWindow, frame: PageFrame, { press, layer, id, handle, click }: PlacedPress) {
  const changed = (box: ExtraBox, by: Point): ExtraBox =>
    handle === 'resize' ? heldTexts(resizedBox(box, by, stepOf(app))) : movedBox(box, by, stepOf(app));
  function show(by: Point) {
    // Each step starts from the stored box, so the offset is counted from the start of the drag:
    // 10 and then 25 moves it by 25, not 35.
    const box = app.get(additions).boxes.find(box => box.id === id);
    app.set(boxInHand, { dragged: box ? changed(box, by) : null });
  }
  const drag = pageDrag(displayFrame(frame), layer, press, {
    move: show,
    end(by) {
      // Without an offset nothing is stored. Only a resized box goes through onItsPage.
      if (by)
        changeBox(app, id, box => (handle === 'resize' ? onItsPage(app, box, changed(box, by)) : changed(box, by)));
      app.set(boxInHand, { dragged: null });
    },
    click,
  });
  followDrag(press, drag);
}
