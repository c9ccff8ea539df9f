import { useLayoutEffect, useRef, useState } from 'react';
import type { OwnLook } from '../../../core/comments/shownComments';
import { applyLinear } from '../../../core/document/geometry';
import { keepAnnotation, keptAnnotation } from '../../pdf/drawing/annotationPictures';
import type { AnnotationPicture as Picture } from '../../pdf/drawing/drawAnnotation';
import { useLook } from '../../pdf/drawing/look';
import { usePageView } from '../../pdf/pageView';
import { usePixelRatio } from '../kit/usePixelRatio';
import type { PageFrame } from './pageFrame';

/** The own look of an annotation of the file, in page space. The last picture stays, stretched, until the next is drawn. */
export function AnnotationPicture({ frame, look }: { frame: PageFrame; look: OwnLook }) {
  const { page, source, rotation, toLayer, toPage } = frame;
  const { annotationId, move } = look;
  const view = usePageView(page, source);
  const scale = frame.scale * usePixelRatio();
  const colors = useLook();
  const [picture, setPicture] = useState<Picture>();
  const canvas = useRef<HTMLCanvasElement>(null);

  useLayoutEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    async function draw() {
      const { drawAnnotation } = await import('../../pdf/drawing/drawAnnotation');
      const drawn = await drawAnnotation(view, annotationId, scale, rotation, colors, signal);
      if (!drawn || signal.aborted) return;
      keepAnnotation(drawn, view, annotationId, scale, rotation, colors);
      setPicture(drawn);
    }
    const kept = keptAnnotation(view, annotationId, scale, rotation, colors);
    if (kept) setPicture(kept);
    else draw().catch(error => signal.aborted || console.error(error));
    return () => leaving.abort();
  }, [view, annotationId, scale, rotation, colors]);

  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context || !picture) return;
    context.globalCompositeOperation = 'copy';
    context.drawImage(picture.canvas, 0, 0);
  }, [picture]);

  if (!picture) return null;
  const { box, blendMode } = picture;
  const stretch = frame.scale / picture.scale;
  const [dx, dy] = applyLinear(toLayer, move);
  const [width, height] = [box.width * stretch, box.height * stretch];
  return (
    <foreignObject
      transform={`matrix(${toPage})`}
      x={box.left * stretch + dx}
      y={box.top * stretch + dy}
      width={width}
      height={height}
      style={{ mixBlendMode: blendMode as 'multiply' }}
    >
      <canvas
        ref={canvas}
        width={picture.canvas.width}
        height={picture.canvas.height}
        style={{ display: 'block', width, height }}
      />
    </foreignObject>
  );
}
