import { applyMatrix, type Point, type Rect, type Size } from '../../../core/geometry/geometry';
import { zoneAt } from '../../../core/geometry/viewGeometry';
import { sizeIn } from '../../pdf/opening/source';
import { snapDisplayPoint } from '../../state/viewer/viewAids';
import { viewSettings } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { middleInSight } from '../kit/pageLayers/middleInSight';
import { type PageFrame, pixelIn } from '../kit/pageLayers/pageFrame';

type Place = { clientX: number; clientY: number };

/** Zones of a given size, which need no tracing. There are none without a size. */
export function readyZones(app: AppWindow, frame: PageFrame, surface: () => Element | null, size?: Size) {
  const { page, source, scale, rotation, toPage } = frame;

  function around(center: Point): Rect | null {
    const view = sizeIn(source, page)?.view;
    return size && view ? zoneAt(center, size, rotation - app.get(viewSettings).viewRotation, view) : null;
  }
  function under(place: Place) {
    const pixel = pixelIn(frame, surface(), place);
    if (!pixel) return null;
    const { x, y } = snapDisplayPoint(app, ...pixel, scale);
    return around(applyMatrix(toPage, [x, y]));
  }
  return {
    around,
    under,
    moved: ([left, bottom, right, top]: Rect, [dx, dy]: Point) =>
      around([(left + right) / 2 + dx, (bottom + top) / 2 + dy]),
    /** Amid what is seen of the page. */
    inSight() {
      const element = surface();
      return element && under(middleInSight(element));
    },
  };
}
