import { documentState } from '../../../state/document/document';
import { xfaForm, xfaTyping } from '../../../state/forms/xfaForm';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { derive } from '../../../window/slices';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const XfaHost = lateDialog(async () => ({ default: (await import('./XfaHost')).XfaHost }));

const firstSource = ({ get }: AppWindow) => get(documentState).sources[0]?.id ?? null;
const isOpen = derive(
  app => [firstSource(app), app.get(xfaForm).source],
  (first, open) => first !== null && first === open,
);
const OpenForm = () => useSlice(isOpen) && <XfaHost />;

export const xfaFeature: Feature = {
  commands: { xfaForm: app => app.set(xfaForm, { source: firstSource(app) }) },
  dialogs: { xfaForm: OpenForm },
  typing: xfaTyping,
};
