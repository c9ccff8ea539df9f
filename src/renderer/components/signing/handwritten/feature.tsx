import { lazy } from 'react';
import { handwrittenDialog } from '../../../state/handwrittenSignatures';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';

const HandwrittenHost = lazy(() => import('./HandwrittenHost'));

function HandwrittenSignatures() {
  const { open } = useSlice(handwrittenDialog);
  return open && <HandwrittenHost />;
}

export const handwrittenFeature: Feature = {
  commands: { manageSignatures: app => app.set(handwrittenDialog, { open: true }) },
  dialogs: { handwrittenSignatures: HandwrittenSignatures },
};
