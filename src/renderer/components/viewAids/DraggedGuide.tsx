import './viewAids.css';
import { formatLength } from '../../../core/geometry/lengths';
import { t } from '../../i18n';
import { spotOf, type View } from '../../state/viewer/view';
import { guideDrag, viewAids } from '../../state/viewer/viewAids';
import { useSlice } from '../../window/hooks';

/** The line under the pointer while a guide is dragged, with its measure. */
export function DraggedGuide({ view }: { view: View }) {
  const { drag } = useSlice(guideDrag);
  const { unit, guideColor } = useSlice(viewAids);
  if (!drag) return null;

  const [x, y] = spotOf(view, { clientX: drag.x, clientY: drag.y });
  const offPage = drag.id ? t('Lâcher ici pour retirer le repère') : t('Hors de la page');
  const isAcross = drag.axis === 'h';
  return (
    <div
      className={`dragged-guide guide-${drag.axis}`}
      style={{ borderColor: guideColor, ...(isAcross ? { top: y } : { left: x }) }}
    >
      <span style={isAcross ? { left: x + 12 } : { top: y + 12 }}>
        {drag.pos === null ? offPage : formatLength(drag.pos, unit)}
      </span>
    </div>
  );
}
