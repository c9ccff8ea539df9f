import { type PointerEvent, useLayoutEffect, useRef } from 'react';
import type { Point } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { followPointer } from '../../kit/gestures/followPointer';
import { usePixelRatio } from '../../kit/pages/usePixelRatio';
import { drawInk, type Ink, type Stroke, SURFACE } from './ink';

interface InkSurfaceProps {
  ink: Ink;
  /** What strokes are drawn with; without it nothing can be drawn. */
  pen?: Omit<Stroke, 'points'>;
  onStroke(stroke: Stroke): void;
}

export function InkSurface({ ink, pen, onStroke }: InkSurfaceProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const ratio = usePixelRatio();
  const paint = (shown: Ink) => {
    const context = canvas.current?.getContext('2d');
    if (context) drawInk(context, shown);
  };
  // Before the browser paints: no stroke may blink when it ends.
  useLayoutEffect(() => {
    const { current } = canvas;
    if (!current) return;
    const width = Math.round(current.clientWidth * ratio);
    if (current.width !== width) {
      current.width = width;
      current.height = Math.round((width * SURFACE.height) / SURFACE.width);
    }
    paint(ink);
  });

  function draw(press: PointerEvent<HTMLCanvasElement>) {
    if (!pen || 'text' in ink || press.button !== 0) return;
    const box = press.currentTarget.getBoundingClientRect();
    const pointOf = ({ clientX, clientY }: { clientX: number; clientY: number }): Point => [
      ((clientX - box.x) * SURFACE.width) / box.width,
      ((clientY - box.y) * SURFACE.height) / box.height,
    ];
    const points = [pointOf(press)];
    followPointer(press.nativeEvent, {
      move(event) {
        // A pen is faster than the screen.
        const passed = event.getCoalescedEvents();
        points.push(...(passed.length ? passed : [event]).map(pointOf));
        paint([...ink, { ...pen, points }]);
      },
      end: () => onStroke({ ...pen, points }),
    });
  }
  return (
    <canvas
      ref={canvas}
      className="ink-surface"
      role="img"
      aria-label={pen ? t('Surface de dessin de la signature') : t('Aperçu de la signature')}
      data-draws={pen ? '' : undefined}
      onPointerDown={draw}
    />
  );
}
