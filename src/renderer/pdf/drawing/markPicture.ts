import { intersect, type Matrix, type Rect, transformRect, unionOf } from '../../../core/geometry/geometry';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import type { Off } from '../../../shared/signal';
import { createCanvas, isFinished, releaseCanvas, showBitmap } from './canvas';

/** What colours a page's picture as a felt pen does. */
export interface PictureMark {
  /** In shares of the page as it is shown. */
  boxes: readonly Rect[];
  color: string;
  opacity: number;
}

/**
 * Keeps marks on the pictures in `holder`, which `showPage` puts there. Each gets a copy of what lies below its marks, in
 * their colours: the browser would blend the whole page anew in each frame, which is slow without a graphics card.
 */
export function markPicture(holder: HTMLElement, marks: readonly PictureMark[], blend: 'multiply' | 'lighten'): Off {
  const copies = new Map<HTMLCanvasElement, HTMLCanvasElement | undefined>();

  function follow() {
    for (const [picture, copy] of copies) {
      if (picture.parentElement === holder) continue;
      if (copy) releaseCanvas(copy);
      copies.delete(picture);
    }
    const own = new Set(copies.values());
    for (const picture of holder.querySelectorAll('canvas')) {
      if (copies.has(picture) || own.has(picture) || !isFinished(picture)) continue;
      const copy = markedCopy(picture, marks, blend);
      copies.set(picture, copy);
      if (copy) picture.after(copy);
    }
  }

  // The observer is told before the next frame is painted.
  const observer = new MutationObserver(follow);
  observer.observe(holder, { childList: true });
  follow();
  return () => {
    observer.disconnect();
    for (const copy of copies.values()) if (copy) releaseCanvas(copy);
  };
}

function markedCopy(picture: HTMLCanvasElement, marks: readonly PictureMark[], blend: GlobalCompositeOperation) {
  const { style, width, height } = picture;
  const share = (text: string) => Number.parseFloat(text) / 100;
  const [left, top] = [share(style.left), share(style.top)];
  const [scaleX, scaleY] = [width / share(style.width), height / share(style.height)];
  const toPixels: Matrix = [scaleX, 0, 0, scaleY, -left * scaleX, -top * scaleY];
  const placed = marks.map(mark => ({ ...mark, boxes: mark.boxes.map(box => transformRect(toPixels, box)) }));
  const below = placed.flatMap(({ boxes }) =>
    boxes.flatMap(([x1, y1, x2, y2]) => {
      const pixels: Rect = [Math.floor(x1), Math.floor(y1), Math.ceil(x2), Math.ceil(y2)];
      const seen = intersect(pixels, [0, 0, width, height]);
      return seen ? [seen] : [];
    }),
  );
  if (below.length === 0) return undefined;

  const box = boxOfRect(below.reduce(unionOf));
  const drawn = new OffscreenCanvas(box.width, box.height);
  const context = drawn.getContext('2d', { willReadFrequently: true });
  if (!context) return undefined;
  context.translate(-box.left, -box.top);
  for (const rect of below) {
    const { left, top, width, height } = boxOfRect(rect);
    context.drawImage(picture, left, top, width, height, left, top, width, height);
  }
  context.globalCompositeOperation = blend;
  for (const { boxes, color, opacity } of placed) {
    context.fillStyle = color;
    context.globalAlpha = opacity;
    context.beginPath();
    for (const { left, top, width, height } of boxes.map(boxOfRect)) context.rect(left, top, width, height);
    context.fill();
  }

  const copy = createCanvas(box.width, box.height);
  Object.assign(copy.style, {
    left: `${100 * (left + box.left / scaleX)}%`,
    top: `${100 * (top + box.top / scaleY)}%`,
    width: `${(100 * box.width) / scaleX}%`,
    height: `${(100 * box.height) / scaleY}%`,
  });
  return showBitmap(copy, drawn.transferToImageBitmap());
}
