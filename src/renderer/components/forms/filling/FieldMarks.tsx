import { useMemo } from 'react';
import { type FormWidget, isShown } from '../../../../core/forms/formWidget';
import { highlightMatches } from '../../../../core/forms/highlightKinds';
import { type Matrix, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { forms } from '../../../state/forms/forms';
import { useFormUi } from '../../../state/forms/formUi';
import { useSlice } from '../../../window/hooks';
import { boxPath } from '../../kit/pageLayers/svgPaths';

/** The colours of all fields of a crowded page: few of them have a control. */
export function FieldMarks({ toLayer, widgets }: { toLayer: Matrix; widgets: readonly FormWidget[] }) {
  const { locked, calculated, highlight } = useFormUi();
  const { shown } = useSlice(forms);
  const [highlighted, required] = useMemo(() => {
    const open = widgets.filter(
      widget => widget.kind && !widget.readOnly && !calculated.has(widget.name) && isShown(widget, shown),
    );
    // Of a hundred thousand boxes, every digit counts.
    const boxes = (of: readonly FormWidget[]) =>
      of.map(({ rect }) => transformRect(toLayer, rect).map(length => Math.round(10 * length) / 10) as unknown as Rect);
    return [
      boxes(highlight ? open.filter(widget => highlightMatches(widget, highlight)) : [])
        .map(boxPath)
        .join(''),
      boxes(open.filter(widget => widget.required))
        .map(([x, top, , bottom]) => `M${x + 1} ${top}V${bottom}`)
        .join(''),
    ];
  }, [toLayer, widgets, calculated, highlight, shown]);
  if (locked) return null;
  return (
    <svg className="field-marks" aria-hidden="true">
      <path d={highlighted} />
      <path className="required" d={required} />
    </svg>
  );
}
