import { type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import { applyMatrix, centerOf, type Rect } from '../../../../core/geometry/geometry';
import { middleInSight } from '../../kit/pageLayers/middleInSight';
import { type PageFrame, pixelIn } from '../../kit/pageLayers/pageFrame';

interface Placed {
  rect: Rect;
}

/** Each control takes the browser a fifth of a millisecond, a picture more. No office form has as many on a page. */
const MOST = 1000;
/** On a page with more: each time the view comes to rest elsewhere, others are made. */
const NEAR = 400;
export const isCrowded = (widgets: readonly Placed[]) => widgets.length > MOST;

/** Where there are many, the ranks of those around the middle of what is in view: only they get a control, or a picture. */
export function useNearFields(
  frame: PageFrame | undefined,
  widgets: readonly Placed[],
  layer: RefObject<HTMLElement | null>,
) {
  const [near, setNear] = useState<readonly number[]>([]);
  const crowded = isCrowded(widgets);

  useLayoutEffect(() => {
    if (crowded && frame && layer.current) setNear(nearest(frame, widgets, layer.current));
  }, [crowded, frame, widgets, layer]);
  useEffect(() => {
    const view = crowded && frame && layer.current?.closest('.viewer');
    if (!view) return;
    const look = () => layer.current && setNear(nearest(frame, widgets, layer.current));
    view.addEventListener('scrollend', look);
    return () => view.removeEventListener('scrollend', look);
  }, [crowded, frame, widgets, layer]);

  return crowded ? near : null;
}

function nearest(frame: PageFrame, widgets: readonly Placed[], layer: HTMLElement): readonly number[] {
  const middle = pixelIn(frame, layer, middleInSight(layer));
  if (!middle) return [];
  const [x, y] = applyMatrix(frame.toPage, middle);
  const distances = Float64Array.from(widgets, ({ rect }) => {
    const center = centerOf(rect);
    return Math.hypot(center[0] - x, center[1] - y);
  });
  const farthest = distances.toSorted()[NEAR] ?? 0;
  const near: number[] = [];
  for (const [at, distance] of distances.entries()) if (distance <= farthest && near.length < NEAR) near.push(at);
  return near;
}
