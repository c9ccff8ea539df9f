import './viewAids.css';
import type { CSSProperties } from 'react';
import { formatLength } from '../../../core/geometry/lengths';
import { displaySize } from '../../../core/geometry/pageSize';
import { gridLineStep, type ViewAids } from '../../../core/viewer/viewAids';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { sizeIn, unitIn } from '../../pdf/opening/source';
import { guideDrag, placedGuides, removeGuide, viewAids } from '../../state/viewer/viewAids';
import { useAppWindow, useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { startGuideDrag } from './guideDrag';

/** Fine lines that lie closer would only tint the page. */
const LEAST_SPACING_PX = 4;

/** The grid and the guides on one page. */
export function ViewAidsLayer({ page, source, scale }: LayerProps) {
  const app = useAppWindow();
  const aids = useSlice(viewAids);
  const { guides } = useSlice(placedGuides);
  const draggedId = useSlice(guideDrag, ({ drag }) => drag?.id);
  const size = sizeIn(source, page);
  if (!size) return null;

  const { width, height } = displaySize(size, page.rotation);
  const shown = guides.filter(({ axis, pos }) => aids.guides && pos >= 0 && pos <= (axis === 'h' ? height : width));
  if (!aids.grid && shown.length === 0) return null;

  return (
    <div className="view-aids" style={{ '--guide': aids.guideColor } as CSSProperties}>
      {aids.grid && <Grid aids={aids} width={width * scale} height={height * scale} scale={scale} />}
      {shown.map(({ id, axis, pos }) => (
        // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: an aid of the pointer
        <div
          key={id}
          className={classes('guide-grip', `guide-${axis}`, id === draggedId && 'dragged')}
          style={{ [axis === 'h' ? 'top' : 'left']: Math.round(pos * scale) }}
          title={t(
            'Repère à {formatLength} du {x} — faites-le glisser hors de la page ou double-cliquez pour le retirer',
            {
              formatLength: formatLength(pos * unitIn(source, page), aids.unit),
              x: axis === 'h' ? t('haut') : t('bord gauche'),
            },
          )}
          onPointerDown={press => {
            if (press.button !== 0) return;
            press.stopPropagation();
            press.preventDefault();
            startGuideDrag(app, axis, id, press);
          }}
          onClick={click => click.stopPropagation()}
          onDoubleClick={() => removeGuide(app, id)}
        />
      ))}
    </div>
  );
}

interface GridProps {
  aids: Pick<ViewAids, 'gridStep' | 'gridDivisions' | 'gridColor'>;
  width: number;
  height: number;
  scale: number;
}

/** Line by line: a repeated tile is rounded to whole pixels, and would drift away from the rulers. */
export function Grid({ aids, width, height, scale }: GridProps) {
  function lines(step: number) {
    const places = (length: number) =>
      Array.from({ length: Math.ceil(length / step) }, (_, k) => Math.round(k * step) + 0.5);
    return [...places(width).map(x => `M${x} 0V${height}`), ...places(height).map(y => `M0 ${y}H${width}`)].join('');
  }
  const fine = gridLineStep(aids) * scale;
  return (
    <svg aria-hidden="true" width={width} height={height} stroke={aids.gridColor} shapeRendering="crispEdges">
      {aids.gridDivisions > 1 && fine >= LEAST_SPACING_PX && <path d={lines(fine)} strokeOpacity={0.22} />}
      <path d={lines(aids.gridStep * scale)} strokeOpacity={0.5} />
    </svg>
  );
}
