import { useMemo } from 'react';
import { invertMatrix, type Matrix } from '../../../core/document/geometry';
import { displaySize, displayTransform, totalRotation } from '../../../core/document/pageSize';
import type { LayerProps } from '../../layers';

/** A page as the parts of its comment layer know it. Comments are in page space; the pointer is in pixels. */
export interface PageFrame extends LayerProps {
  /** The page as it is shown, in pixels. */
  width: number;
  height: number;
  /** The total one: new texts and stamps stand upright for it. */
  rotation: number;
  /** From page space to pixels from the layer's top left corner. */
  toLayer: Matrix;
  toPage: Matrix;
}

/** It stays the same object until the page or its place on the screen is another. */
export function usePageFrame({ page, source, scale, minor }: LayerProps): PageFrame | undefined {
  const size = source.sizes[page.pageIndex];
  return useMemo(() => {
    if (!size) return undefined;
    const shown = displaySize(size, page.rotation);
    const toLayer = displayTransform(size, page.rotation, scale);
    return {
      page,
      source,
      scale,
      minor,
      width: shown.width * scale,
      height: shown.height * scale,
      rotation: totalRotation(size, page.rotation),
      toLayer,
      toPage: invertMatrix(toLayer),
    };
  }, [page, source, scale, minor, size]);
}
