import { lazy } from 'react';
import { splittingUi } from '../../../state/splitting';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';

const SplitDialogHost = lazy(() => import('./SplitDialogHost'));

const SplitHost = () => (useSlice(splittingUi).open ? <SplitDialogHost /> : null);

export const splittingFeature: Feature = {
  commands: { splitDocument: app => app.set(splittingUi, { open: true }) },
  dialogs: { split: SplitHost },
};
