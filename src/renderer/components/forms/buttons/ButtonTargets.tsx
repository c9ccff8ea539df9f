import '../../kit/pageTarget.css';
import './ButtonTargets.css';
import { transformRect } from '../../../../core/document/geometry';
import { type FormWidget, nameShown } from '../../../../core/forms/formWidget';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { useFormUi } from '../../../state/forms/formUi';
import { useAppWindow } from '../../../window/hooks';
import { runWidgetButton } from '../../actions/runButton';
import type { PageFrame } from '../../kit/pageFrame';

/** What makes the buttons of a page work, which are drawn with it. */
export function ButtonTargets({ frame, widgets }: { frame: PageFrame; widgets: readonly FormWidget[] }) {
  const app = useAppWindow();
  const { tool, isHidden } = useFormUi();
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
          void runWidgetButton(app, frame.source, id);
        }}
      />
    );
  });
}
