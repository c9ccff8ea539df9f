import type { FormWidget } from '../../../../core/forms/formWidget';
import { formUi } from '../../../state/forms/formUi';
import type { AppWindow } from '../../../window/appWindow';

/** Which fields the user can answer. */
export function canFill(app: AppWindow) {
  const { locked, calculated, isHidden } = app.get(formUi);
  return (widget: FormWidget) =>
    !locked && !!widget.kind && !widget.readOnly && !calculated.has(widget.name) && !isHidden(widget);
}
