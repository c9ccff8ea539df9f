import { memo, useLayoutEffect, useRef, useState } from 'react';
import type { AnnotationPicture } from '../../../pdf/drawing/drawAnnotation';
import { groundColor } from '../../../pdf/drawing/groundColor';
import { usePixelRatio } from '../../kit/usePixelRatio';

/** Of a field, in points: so far its frame reaches. */
export const FRAME = 1.5;

interface AnswerProps {
  /** Nothing until it is drawn: then the field is seen empty, and its control shows the answer. */
  picture: AnnotationPicture | null | undefined;
  /** Pixels per point. */
  scale: number;
}

/** The new look of a field. */
export const Answer = memo(({ picture, scale }: AnswerProps) => {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [last, setLast] = useState(picture);
  const pixelRatio = usePixelRatio();
  if (picture && picture !== last) setLast(picture);
  const shown = picture ?? last;
  // The browser leaves out lines of a picture that it shows much smaller, as thumbnails do: it is made smaller here.
  const part = shown ? (scale * pixelRatio) / shown.scale : 1;
  const reduced = part < 0.5 ? part : 1;

  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d', { willReadFrequently: true });
    if (!context || !shown) return;
    const { width, height } = shown.canvas;
    context.setTransform(reduced, 0, 0, reduced, 0, 0);
    context.imageSmoothingQuality = 'high';
    context.clearRect(0, 0, width, height);
    context.drawImage(shown.canvas, 0, 0);
    if (picture) return;
    const frame = FRAME * shown.scale;
    const inner = [frame, frame, width - 2 * frame, height - 2 * frame] as const;
    context.clearRect(...inner);
    context.fillStyle = groundColor(shown.canvas, ...inner);
    context.fillRect(...inner);
  }, [shown, picture, reduced]);

  if (!shown) return null;
  const { box, blendMode } = shown;
  const stretch = scale / shown.scale;
  return (
    <canvas
      ref={canvas}
      width={Math.ceil(shown.canvas.width * reduced)}
      height={Math.ceil(shown.canvas.height * reduced)}
      style={{
        left: box.left * stretch,
        top: box.top * stretch,
        width: box.width * stretch,
        height: box.height * stretch,
        mixBlendMode: blendMode as 'multiply',
      }}
    />
  );
});
