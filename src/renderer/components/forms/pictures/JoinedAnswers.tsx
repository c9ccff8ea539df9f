import { memo, useLayoutEffect, useRef } from 'react';
import type { AnnotationPicture } from '../../../pdf/drawing/drawAnnotation';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { usePixelRatio } from '../../kit/pages/usePixelRatio';

interface JoinedAnswersProps {
  frame: PageFrame;
  pictures: readonly AnnotationPicture[];
}

/** Of a page shown larger, the canvas would take more memory than those of its fields. */
const MOST_PIXELS = 2_000_000;
/** The small canvases of so few answers are less work than one as large as the page. */
const FEW = 16;

export const canJoin = (count: number, { width, height }: PageFrame, pixelRatio: number) =>
  count > FEW && width * height * pixelRatio ** 2 <= MOST_PIXELS;

const isSame = (a: JoinedAnswersProps, b: JoinedAnswersProps) =>
  a.frame === b.frame &&
  a.pictures.length === b.pictures.length &&
  a.pictures.every((one, at) => one === b.pictures[at]);

/** All finished answers of a page in one canvas: the browser has work with each canvas whenever a key changes anything. */
export const JoinedAnswers = memo(({ frame, pictures }: JoinedAnswersProps) => {
  const canvas = useRef<HTMLCanvasElement>(null);
  const pixelRatio = usePixelRatio();
  const [width, height] = [frame.width, frame.height].map(length => Math.ceil(length * pixelRatio)) as [number, number];

  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d', { willReadFrequently: true });
    if (!context) return;
    context.clearRect(0, 0, width, height);
    context.imageSmoothingQuality = 'high';
    for (const { canvas, box, scale } of pictures) {
      const part = (frame.scale * pixelRatio) / scale;
      context.drawImage(canvas, box.left * part, box.top * part, canvas.width * part, canvas.height * part);
    }
  }, [frame, pictures, pixelRatio, width, height]);

  return (
    <canvas
      ref={canvas}
      width={width}
      height={height}
      style={{ left: 0, top: 0, width: width / pixelRatio, height: height / pixelRatio }}
    />
  );
}, isSame);
