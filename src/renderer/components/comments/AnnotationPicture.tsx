/*
 * Shows an annotation as a picture drawn from the file, set into the page's SVG. One layout effect
 * takes a kept picture or draws a new one and puts it in the state; the other copies it onto the
 * visible canvas. The render places that canvas with the annotation's matrix and stretches it as
 * long as the picture's scale isn't that of the frame.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import type { OwnLook } from '../../../core/comments/shownComments';
import { multiplyMatrices } from '../../../core/geometry/geometry';
import { keepAnnotation, keptAnnotation } from '../../pdf/drawing/annotationPictures';
import type { AnnotationPicture as Picture } from '../../pdf/drawing/drawAnnotation';
import { useLook } from '../../pdf/drawing/look';
import { useFileView } from '../../pdf/editing/pageView';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { usePixelRatio } from '../kit/pages/usePixelRatio';

/** The own look of an annotation of the file, in page space. The last picture stays, stretched, until the next is drawn. */
export function AnnotationPicture({ frame, look }: { frame: PageFrame; look: OwnLook }) {
  const { page, source, rotation, toPage } = frame;
  const { annotationId, placing } = look;
  // Edits of the page's own text don't change it.
  const view = useFileView(page, source);
  // In steps, as a gesture stretches it.
  const enlarged = 2 ** Math.ceil(Math.log2(Math.max(placing[0], placing[3], 1)));
  // With a placing that stretches by 3, `enlarged` is 4, and it stays 4 until the stretch passes
  // 4: a gesture asks for a new drawing only when it crosses a power of two. It is at least 1, so
  // shrinking asks for none.
  const scale = frame.scale * enlarged * usePixelRatio();
  const colors = useLook();
  const [picture, setPicture] = useState<Picture>();
  const canvas = useRef<HTMLCanvasElement>(null);

  useLayoutEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    async function draw() {
      const { drawAnnotation } = await import('../../pdf/drawing/drawAnnotation');
      const drawn = await drawAnnotation(view, annotationId, scale, rotation, colors, signal);
      // The signal is aborted on unmount and when a dependency changes: a drawing that ends late
      // must not replace a newer one.
      if (!drawn || signal.aborted) return;
      keepAnnotation(drawn, view, annotationId, scale, rotation, colors);
      setPicture(drawn);
    }
    // A kept picture is set within the layout effect, so it is there before the browser paints.
    const kept = keptAnnotation(view, annotationId, scale, rotation, colors);
    if (kept) setPicture(kept);
    else draw().catch(error => signal.aborted || console.error(error));
    return () => leaving.abort();
  }, [view, annotationId, scale, rotation, colors]);

  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context || !picture) return;
    // `copy` replaces the old pixels even where the new picture is transparent. A canvas whose
    // size stays the same isn't cleared by the render, and the old picture would show through.
    context.globalCompositeOperation = 'copy';
    context.drawImage(picture.canvas, 0, 0);
  }, [picture]);

  if (!picture) return null;
  const { box, blendMode } = picture;
  // `box` is measured at the picture's scale and is brought to that of the frame: with a picture
  // scale of 4 and a frame scale of 1, a width of 200 becomes 50.
  const stretch = frame.scale / picture.scale;
  const [width, height] = [box.width * stretch, box.height * stretch];
  return (
    <foreignObject
      transform={`matrix(${multiplyMatrices(toPage, placing)})`}
      x={box.left * stretch}
      y={box.top * stretch}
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
