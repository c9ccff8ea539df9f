import { moveRect } from '../../../../core/geometry/geometry';
import { clampRect, MIN_SIZE } from '../../../../core/links/linkLayout';
import { resizeRect } from '../../../../core/placed/resizeRect';
import { sizeIn } from '../../../pdf/opening/source';
import type { AppWindow } from '../../../window/appWindow';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { dragBoxes } from '../../kit/placed/dragBoxes';
import type { PlacedPress } from '../../kit/placed/placedEvents';
import { mayLink, movableLinks, placeLinks } from './editLinks';

/** All that are selected, or the one whose handle was pressed. Each stays on the page by itself. */
export function dragLinks(app: AppWindow, frame: PageFrame, press: PlacedPress) {
  const { page, source, rotation } = frame;
  const links = movableLinks(app);
  const view = sizeIn(source, page)?.view;
  if (!view || !links.some(({ id }) => id === press.id) || !mayLink(app)) return;
  const dragged = press.handle ? links.filter(({ id }) => id === press.id) : links;
  dragBoxes(frame, press, {
    rects: new Map(dragged.map(({ id, rect }) => [id, rect])),
    placed: (rect, by) =>
      press.handle ? resizeRect(rect, by, rotation, MIN_SIZE) : clampRect(moveRect(rect, by), view),
    end: placed => placeLinks(app, page.id, placed),
  });
}
