import { useMemo, useState } from 'react';
import { applyMatrix, invertMatrix, type Matrix, type Point } from '../../../../core/geometry/geometry';
import { displaySize, displayTransform, totalRotation } from '../../../../core/geometry/pageSize';
import type { LayerProps } from '../../../layers';
import { sizeIn } from '../../../pdf/opening/source';

/** A page as the parts of a layer know it. What they draw is in page space; the pointer is in pixels. */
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

/** Where an event is in the frame, also when the view is moved or zoomed meanwhile. Nothing once the page has left it. */
export function pixelIn(
  { width }: PageFrame,
  layer: Element | null,
  { clientX, clientY }: { clientX: number; clientY: number },
): Point | undefined {
  const box = layer?.getBoundingClientRect();
  if (!box?.width) return undefined;
  const zoomed = box.width / width;
  return [(clientX - box.left) / zoomed, (clientY - box.top) / zoomed];
}

/** Tells where events are in page space, or what `placeOf` makes of their pixels. Once the page has left the view, they are where the last one was. */
export function pointsOn(
  frame: PageFrame,
  layer: Element | null,
  placeOf = (pixel: Point) => applyMatrix(frame.toPage, pixel),
) {
  let last: Point = [0, 0];
  return (place: { clientX: number; clientY: number }) => {
    const pixel = pixelIn(frame, layer, place);
    if (pixel) last = placeOf(pixel);
    return last;
  };
}

/** Where a page lies: the same object until the page or its place on the screen is another. */
export function usePageFrame({ page, source, scale, minor }: LayerProps): PageFrame | undefined {
  const size = sizeIn(source, page);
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

/** The same frame as long as the page lies as it did: what changes on it concerns few of its fields. */
export function useSteadyFrame<Frame extends PageFrame | undefined>(frame: Frame): Frame {
  const [last, setLast] = useState(frame);
  const isSame =
    frame === last ||
    (!!frame &&
      last?.page.id === frame.page.id &&
      last.source === frame.source &&
      last.scale === frame.scale &&
      last.toLayer.every((part, at) => part === frame.toLayer[at]));
  if (!isSame) setLast(frame);
  return isSame ? last : frame;
}
