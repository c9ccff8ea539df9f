import { xfaForm, xfaTyping } from '../../../state/forms/xfaForm';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/lateDialog';

const XfaHost = lateDialog(async () => ({ default: (await import('./XfaHost')).XfaHost }));

export const xfaFeature: Feature = {
  commands: { xfaForm: app => app.set(xfaForm, { open: true }) },
  dialogs: { xfaForm: () => useSlice(xfaForm).open && <XfaHost /> },
  typing: xfaTyping,
};
