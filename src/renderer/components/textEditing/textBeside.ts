import { dot, type Point, type Rect } from '../../../core/geometry/geometry';
import { extentOf } from '../../../core/text/edits/lines/room';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { directionsOf } from './textPlace';

/**
 * The paragraph whose lines lead to a point beside them, as a press in the margin means the line that ends there. Boxes and
 * the point are in page space.
 */
export function textBeside(point: Point, placed: readonly { block: TextBlock; box: Rect }[]): TextBlock | undefined {
  const beside = placed.flatMap(({ block, box }) => {
    const { along, down } = directionsOf(block);
    const beyond = (direction: Point) => {
      const [[from, to], at] = [extentOf(box, direction), dot(point, direction)];
      return Math.max(from - at, at - to, 0);
    };
    const away = beyond(down);
    return away <= block.lineSpacing / 2 ? [{ block, distance: beyond(along) + away }] : [];
  });
  return beside.sort((a, b) => a.distance - b.distance)[0]?.block;
}
