import type { Point } from '../../../../core/geometry/geometry';
import { followDrag } from '../gestures/followDrag';
import type { PageFrame } from '../pageLayers/pageFrame';
import { pageDrag } from './pageDrag';
import type { PlacedPress } from './placedEvents';

interface PictureDrag {
  /** Makes a picture of what is dragged, and puts it over the page. */
  hold(): HTMLElement;
  show(picture: HTMLElement, by: Point, event: PointerEvent): void;
  /** At the release, unless it was given up. `remove` takes the picture away, once the page shows the change. */
  end(by: Point, release: PointerEvent, remove: () => void): void;
}

/** What is dragged follows the pointer as one picture, which the browser moves without painting anything anew. */
export function dragPicture(frame: PageFrame, { press, layer, click }: PlacedPress, { hold, show, end }: PictureDrag) {
  let picture: HTMLElement | undefined;
  const remove = () => picture?.remove();
  const drag = pageDrag(frame, layer, press, {
    begin() {
      picture = hold();
      layer.classList.add('dragging');
    },
    move: (by, event) => picture && show(picture, by, event),
    end(by, release) {
      layer.classList.remove('dragging');
      if (by && release) end(by, release, remove);
      else remove();
    },
    click,
  });
  followDrag(press, drag);
}
