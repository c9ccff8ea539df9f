import { lazy } from 'react';
import type { Feature } from '../../../window/feature';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { defineSlice } from '../../../window/slices';

const CombineDialog = lazy(() => import('./CombineDialog'));

const combineUi = defineSlice({ open: false });

function CombineHost() {
  const app = useAppWindow();
  return useSlice(combineUi).open && <CombineDialog onClose={() => app.set(combineUi, { open: false })} />;
}

export const combiningFeature: Feature = {
  commands: { add: app => app.set(combineUi, { open: true }) },
  dialogs: { combine: CombineHost },
};
