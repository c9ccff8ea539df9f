import './ButtonTargets.css';
import { transformRect } from '../../../../core/document/geometry';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { useFormUi } from '../../../state/formUi';
import { useAppWindow } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageFrame';
import { runWidgetButton } from './runButton';

/** What makes the buttons of a page work, which are drawn with it. */
export const ButtonTargets = ({ frame, widgets }: { frame: PageFrame; widgets: readonly FormWidget[] }) =>
  widgets.map((widget, at) => widget.type === 'button' && <ButtonTarget key={widget.id} {...{ frame, widget, at }} />);

/** `at` is its place among the widgets of its page. */
export function ButtonTarget({ frame, widget, at }: { frame: PageFrame; widget: FormWidget; at: number }) {
  const app = useAppWindow();
  const { tool, isHidden } = useFormUi();
  if (tool !== 'select' || widget.readOnly || isHidden(widget)) return null;
  const { id, name, tooltip, rect } = widget;
  return (
    <button
      type="button"
      className="form-button"
      data-at={at}
      title={tooltip}
      aria-label={tooltip || name}
      style={boxOfRect(transformRect(frame.toLayer, rect))}
      onClick={event => {
        // The page below would be selected.
        event.stopPropagation();
        void runWidgetButton(app, frame.source, id);
      }}
    />
  );
}
