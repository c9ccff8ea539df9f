import './viewAids.css';
import { formatLength } from '../../../core/geometry/lengths';
import { pageAt } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import { contentPoint, spotOf, unitAt, type View } from '../../state/viewer/view';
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
  const page = pageAt(view.inputs.layout, contentPoint(view, [x, y]));
  return (
    <div
      className={`dragged-guide guide-${drag.axis}`}
      style={{ borderColor: guideColor, ...(isAcross ? { top: y } : { left: x }) }}
    >
      <span style={isAcross ? { left: x + 12 } : { top: y + 12 }}>
        {drag.pos === null ? offPage : formatLength(drag.pos * unitAt(view, page?.index), unit)}
      </span>
    </div>
  );
}
