/*
 * Colours highlights directly into the picture of a page. The marks that the picture lacks are
 * turned from page coordinates into shares of the displayed page and handed to markPicture with
 * their colours.
 */
import { use, useLayoutEffect } from 'react';
import type { TextMark } from '../../../core/comments/annotation';
import { type Matrix, transformRect } from '../../../core/geometry/geometry';
import { displaySize, displayTransform } from '../../../core/geometry/pageSize';
import type { LayerProps } from '../../layers';
import { markPicture } from '../../pdf/drawing/markPicture';
import { sizeIn } from '../../pdf/opening/source';
import { useStillInPicture } from '../../state/comments/shownComments';
import type { ReadingColors } from '../kit/pageLayers/readingColors';
import { PictureHolder } from '../kit/pages/PageCanvas';

/** Colours the picture of a page where highlights lie on it. */
export function useMarkedPicture({ page, source }: LayerProps, marks: readonly TextMark[], colors: ReadingColors) {
  const holder = use(PictureHolder);
  const size = sizeIn(source, page);
  const { rotation } = page;
  const isInPicture = useStillInPicture(page);
  useLayoutEffect(() => {
    // Marks already drawn in the picture are left out, as they would otherwise be coloured twice.
    const missing = marks.filter(mark => !isInPicture(mark));
    if (!holder.current || !size || missing.length === 0) return;
    const { width, height } = displaySize(size, rotation);
    const [a, b, c, d, e, f] = displayTransform(size, rotation, 1);
    // Dividing x by the width and y by the height makes the boxes independent of the picture's
    // resolution. With [1, 0, 0, -1, 0, 800] on a page 800 high, y = 800 gives 0 and y = 0 gives
    // 1.
    const toShares: Matrix = [a / width, b / height, c / width, d / height, e / width, f / height];
    const shown = missing.map(({ quads, color, opacity }) => ({
      boxes: quads.map(quad => transformRect(toShares, quad)),
      color: colors.shown(color),
      opacity,
    }));
    // What markPicture returns becomes the effect's cleanup, which React runs before the next
    // colouring and on unmount.
    return markPicture(holder.current, shown, colors.blend);
  }, [holder, size, rotation, marks, isInPicture, colors]);
}
