import { lazy } from 'react';
import { followHandwritten, handwrittenDialog } from '../../../state/handwrittenSignatures';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';

const SignatureHost = lazy(() => import('./SignatureHost'));

function HandwrittenSignatures() {
  const { open } = useSlice(handwrittenDialog);
  return open && <SignatureHost />;
}

export const handwrittenFeature: Feature = {
  commands: { manageSignatures: app => app.set(handwrittenDialog, { open: true }) },
  dialogs: { handwrittenSignatures: HandwrittenSignatures },
  start: followHandwritten,
};
