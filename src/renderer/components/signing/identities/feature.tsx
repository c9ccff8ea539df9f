import type { Feature } from '../../../window/feature';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { defineSlice } from '../../../window/slices';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const IdentitiesDialog = lateDialog(async () => ({ default: (await import('./IdentitiesDialog')).IdentitiesDialog }));

const identitiesUi = defineSlice({ open: false });

function IdentitiesHost() {
  const app = useAppWindow();
  const { open } = useSlice(identitiesUi);
  return open && <IdentitiesDialog onClose={() => app.set(identitiesUi, { open: false })} />;
}

export const identitiesFeature: Feature = {
  commands: { identities: app => app.set(identitiesUi, { open: true }) },
  dialogs: { identities: IdentitiesHost },
};
