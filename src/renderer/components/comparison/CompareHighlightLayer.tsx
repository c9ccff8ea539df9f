/*
 * Draws a box over each place where the open document differs from the reference. The marks come
 * from the comparison state by page id and are turned from page coordinates to the screen with the
 * page's rotation and the scale, so they follow both. The layer is hidden from screen readers.
 */
import './CompareHighlightLayer.css';
import { transformRect } from '../../../core/geometry/geometry';
import { displayTransform } from '../../../core/geometry/pageSize';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import type { LayerProps } from '../../layers';
import { sizeIn } from '../../pdf/opening/source';
import { comparison, differenceMarks } from '../../state/comparison/comparison';
import { useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';

export default function CompareHighlightLayer({ page, source, scale }: LayerProps) {
  const marks = useSlice(differenceMarks, all => all.get(page.id));
  // The rank of the active difference. A difference may have several rects, and all of them are
  // shown as active together.
  const active = useSlice(comparison, state => state.active);
  const size = sizeIn(source, page);
  // Comes after the hooks, which React needs in the same order at each render.
  if (!size || !marks) return null;

  const transform = displayTransform(size, page.rotation, scale);
  return (
    <div className="difference-marks" aria-hidden="true">
      {marks.flatMap(({ rank, kind, rects, insertion }) =>
        rects.map((rect, index) => (
          <div
            // biome-ignore lint/suspicious/noArrayIndexKey: a mark is nothing but its place
            key={`${rank} ${index}`}
            className={classes('difference-mark', insertion && 'bar', rank === active && 'active')}
            data-kind={kind}
            style={boxOfRect(transformRect(transform, rect))}
          />
        )),
      )}
    </div>
  );
}
