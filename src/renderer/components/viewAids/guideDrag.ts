import { type Guide, gridLineStep, snapValue } from '../../../core/viewer/viewAids';
import { guideDrag, placedGuides, removeGuide, viewAids } from '../../state/viewer/viewAids';
import { viewScale } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { followPointer } from '../kit/gestures/followPointer';

type Pointer = Pick<PointerEvent, 'pointerId' | 'clientX' | 'clientY'>;

let lastNumber = 0;

/** Drags a guide, or a new one without `id`. One that is dropped off the pages goes. */
export function startGuideDrag(app: AppWindow, axis: Guide['axis'], id: string | undefined, press: Pointer) {
  function positionAt({ clientX, clientY }: Pointer) {
    const page = document.elementsFromPoint(clientX, clientY).find(element => element.matches('.viewer .page-canvas'));
    if (!page) return null;
    const { left, top } = page.getBoundingClientRect();
    const aids = app.get(viewAids);
    const pos = (axis === 'h' ? clientY - top : clientX - left) / app.get(viewScale);
    return snapValue(pos, [], aids.snap && aids.grid ? gridLineStep(aids) : null, 0);
  }
  const move = (pointer: Pointer) =>
    app.set(guideDrag, { drag: { axis, id, x: pointer.clientX, y: pointer.clientY, pos: positionAt(pointer) } });

  move(press);
  followPointer(press, {
    move,
    end(release) {
      app.set(guideDrag, { drag: null });
      // A click does not move a guide to the pointer, which may be three pixels beside it.
      if (!release || (release.clientX === press.clientX && release.clientY === press.clientY)) return;
      const pos = positionAt(release);
      if (pos === null) return removeGuide(app, id);
      const { guides } = app.get(placedGuides);
      const placed = { id: id ?? `guide-${Date.now()}-${++lastNumber}`, axis, pos };
      app.set(placedGuides, { guides: id ? guides.map(old => (old.id === id ? placed : old)) : [...guides, placed] });
    },
  });
}
