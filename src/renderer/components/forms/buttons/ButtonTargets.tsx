import './ButtonTargets.css';
import { transformRect } from '../../../../core/document/geometry';
import { type FormWidget, isUnseen } from '../../../../core/forms/formWidget';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { forms } from '../../../state/forms';
import { toolSettings } from '../../../state/tools';
import { useAppWindow, useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageFrame';
import { runWidgetButton } from './runButton';

/** What makes the buttons of a page work, which are drawn with it. */
export function ButtonTargets({ frame, widgets }: { frame: PageFrame; widgets: readonly FormWidget[] }) {
  const app = useAppWindow();
  const { shown } = useSlice(forms);
  const isActive = useSlice(toolSettings, ({ tool }) => tool === 'select');
  if (!isActive) return null;
  return widgets
    .filter(widget => widget.type === 'button' && !widget.readOnly && (shown.get(widget.name) ?? !isUnseen(widget)))
    .map(({ id, name, tooltip, rect }) => (
      <button
        key={id}
        type="button"
        className="form-button"
        data-widget={id}
        title={tooltip}
        aria-label={tooltip || name}
        style={boxOfRect(transformRect(frame.toLayer, rect))}
        onClick={event => {
          // The page below would be selected.
          event.stopPropagation();
          void runWidgetButton(app, frame.source, id);
        }}
      />
    ));
}
