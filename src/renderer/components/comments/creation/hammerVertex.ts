import { hammerAt } from '../../../../core/comments/shape/changeShape';
import { replaceComments } from '../../../state/comments/comments';
import type { StartGesture } from './gesture';

const REACH_PX = 6;

/** A click takes a corner of a shape away, or gives one of its sides another. */
export const hammerVertex: StartGesture = ({ app, frame: { page, scale } }, at) => {
  for (const comment of page.annotations.toReversed()) {
    const changed = hammerAt(comment, at, REACH_PX / scale);
    if (!changed) continue;
    replaceComments(app, page.id, [changed]);
    break;
  }
  return undefined;
};
