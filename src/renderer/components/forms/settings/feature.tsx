import { allOff } from '../../../../shared/signal';
import { onAccessibilityChange } from '../../../state/accessibility';
import { autoFillDialog, fieldHighlight, onFormSettingsChange } from '../../../state/forms/formSettings';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { derive } from '../../../window/slices';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { applyFormLook } from './formLook';

const Host = lateDialog(() => import('./AutoFillHost'));

export const formSettingsFeature: Feature = {
  commands: {
    highlightFields: app => app.set(fieldHighlight, { on: !app.get(fieldHighlight).on }),
    autoFill: app => app.set(autoFillDialog, { open: true }),
  },
  dialogs: {
    autoFill: () => useSlice(autoFillDialog).open && <Host />,
  },
  options: { forms: async () => (await import('./FormOptions')).FormOptions },
  ribbon: derive(
    app => [app, app.get(fieldHighlight)],
    (app, { on, kind }) => ({
      highlightFields: on,
      highlightKind: kind,
      setHighlightKind: kind => app.set(fieldHighlight, { on: true, kind }),
    }),
  ),
  start() {
    applyFormLook();
    return allOff(onFormSettingsChange(applyFormLook), onAccessibilityChange(applyFormLook));
  },
};
