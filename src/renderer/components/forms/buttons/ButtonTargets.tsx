import '../../kit/pageLayers/pageTarget.css';
import './ButtonTargets.css';
import { type FormWidget, isNew, nameShown } from '../../../../core/forms/formWidget';
import { transformRect } from '../../../../core/geometry/geometry';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { hiddenFields } from '../../../state/forms/formUi';
import { toolSettings } from '../../../state/tools';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { runNewButton, runWidgetButton } from '../../actions/runButton';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

/** What makes the buttons of a page work, which are drawn with it. */
export function ButtonTargets({ frame, widgets }: { frame: PageFrame; widgets: readonly FormWidget[] }) {
  const app = useAppWindow();
  const tool = useSlice(toolSettings, ({ tool }) => tool);
  const isHidden = useSlice(hiddenFields);
  if (tool !== 'select') return null;
  return widgets.map((widget, at) => {
    const { id, type, readOnly, tooltip, rect } = widget;
    if (type !== 'button' || readOnly || isHidden(widget)) return null;
    return (
      <button
        key={id}
        type="button"
        className="page-target form-button"
        data-at={at}
        title={tooltip}
        aria-label={nameShown(widget)}
        style={boxOfRect(transformRect(frame.toLayer, rect))}
        onClick={event => {
          // The page below would be selected.
          event.stopPropagation();
          void (isNew(widget) ? runNewButton(app, widget.record?.action) : runWidgetButton(app, frame.source, id));
        }}
      />
    );
  });
}
