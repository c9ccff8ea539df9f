import { type PointerEvent, useRef, useState } from 'react';
import type { Point, Rect } from '../../../../core/geometry/geometry';
import { boundsOf } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { additions, type Drawing } from '../../../state/advancedEditor/editorUi';
import { useAppWindow } from '../../../window/hooks';
import { followPointer } from '../../kit/gestures/followPointer';
import { type PageFrame, pointsOn } from '../../kit/pageLayers/pageFrame';
import { boxPath, pathOf } from '../../kit/pageLayers/svgPaths';
import { displayFrame } from './displayFrame';
import { finishDrawing } from './draw';

const isStroke = (drawing: Drawing) =>
  drawing.kind === 'shape' && ['line', 'arrow', 'freehand'].includes(drawing.shape);

/** Lies over a page while something is to be drawn on it, and has the pointer alone. */
export function DrawingSurface({ frame, drawing }: { frame: PageFrame; drawing: Drawing }) {
  const app = useAppWindow();
  const surface = useRef<HTMLDivElement>(null);
  const [points, setPoints] = useState<readonly Point[]>([]);
  const isTable = drawing.kind === 'table';
  const { page, scale } = frame;
  if (isTable && app.get(additions).pages.some(({ id }) => id === page.id)) return null;

  function press(event: PointerEvent) {
    event.stopPropagation();
    if (event.button !== 0) return;
    event.preventDefault();
    const pointAt = pointsOn(displayFrame(frame), surface.current);
    const isFreehand = drawing.kind === 'shape' && drawing.shape === 'freehand';
    const first = pointAt(event);
    let drawn: readonly Point[] = [first];
    const to = (point: Point) => (isFreehand ? [...drawn, point] : [first, point]);
    followPointer(event.nativeEvent, {
      move(move) {
        drawn = to(pointAt(move));
        setPoints(drawn);
      },
      end(release) {
        setPoints([]);
        if (release) finishDrawing(app, drawing, page.id, to(pointAt(release)));
      },
    });
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: drawing takes a pointer
    <div
      ref={surface}
      className="advanced-drawing"
      title={isTable ? t('Tracez un rectangle autour du tableau d’origine') : t('Tracez sur la page (Échap : annuler)')}
      onPointerDown={press}
      // The page below would be selected.
      onClick={event => event.stopPropagation()}
    >
      {points.length > 1 && (
        <svg aria-hidden="true">
          <path
            transform={`scale(${scale})`}
            d={isStroke(drawing) ? pathOf(points) : boxPath(boundsOf(points) as Rect)}
          />
        </svg>
      )}
    </div>
  );
}
