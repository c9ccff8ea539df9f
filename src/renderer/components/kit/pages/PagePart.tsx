import './PagePart.css';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { type Rect, transformRect } from '../../../../core/geometry/geometry';
import { displaySize, displayTransform, type PageSize, totalRotation } from '../../../../core/geometry/pageSize';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import type { LayerProps } from '../../../layers';
import { createCanvas, releaseCanvas } from '../../../pdf/drawing/canvas';
import { useLook } from '../../../pdf/drawing/look';
import { usePageView } from '../../../pdf/editing/pageView';
import { useLeftOut } from '../../../state/comments/shownComments';
import { useUnderlay } from '../../../state/decorations/decorations';
import { StillLayers } from '../pageLayers/PageLayers';
import { usePixelRatio } from './usePixelRatio';

/** While the frame is dragged, only the places where it rests are drawn. */
const DELAY_MS = 60;
const MAX_DRAWN_SCALE = 12;

interface PagePartProps extends LayerProps {
  size: PageSize;
  rect: Rect;
  label: string;
  /** What lies over it, in the pixels of the whole page. */
  children?: ReactNode;
}

/** A rectangle of a page alone. The last picture stays until the next is drawn. */
export function PagePart(props: PagePartProps) {
  const { page, source, scale, size, rect, label, children } = props;
  const { rotation } = page;
  const holder = useRef<HTMLDivElement>(null);
  const [hasPicture, setHasPicture] = useState(false);
  const view = usePageView(page, source);
  const look = useLook();
  const without = useLeftOut(page);
  const underlay = useUnderlay(page, source);
  const drawnScale = Math.min(MAX_DRAWN_SCALE, scale * usePixelRatio());

  useEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    async function draw() {
      const corner = boxOfRect(transformRect(displayTransform(size, rotation, drawnScale), rect));
      const canvas = createCanvas(Math.ceil(corner.width), Math.ceil(corner.height));
      const { drawPage } = await import('../../../pdf/drawing/drawPage');
      const drawing = {
        view,
        rotation: totalRotation(size, rotation),
        scale: drawnScale,
        corner,
        look,
        without,
        underlay,
      };
      await drawPage(canvas, { ...drawing, pixelRatio: drawnScale / scale }, signal);
      if (signal.aborted) return;
      const old = holder.current?.querySelector<HTMLCanvasElement>(':scope > canvas');
      if (old) releaseCanvas(old);
      holder.current?.prepend(canvas);
      setHasPicture(true);
    }
    const timer = setTimeout(() => draw().catch(error => signal.aborted || console.error(error)), DELAY_MS);
    return () => {
      clearTimeout(timer);
      leaving.abort();
    };
  }, [view, size, rotation, rect, scale, drawnScale, look, without, underlay]);

  const { left, top, width, height } = boxOfRect(transformRect(displayTransform(size, rotation, scale), rect));
  const whole = displaySize(size, rotation);
  const layers = { left: -left, top: -top, width: whole.width * scale, height: whole.height * scale };
  return (
    <div
      ref={holder}
      className="page-part"
      role="img"
      aria-label={label}
      style={{ width: Math.round(width), height: Math.round(height) }}
    >
      <span hidden={hasPicture}>…</span>
      <div className="page-part-layers" style={layers}>
        <StillLayers page={page} source={source} scale={scale} />
        {children}
      </div>
    </div>
  );
}
