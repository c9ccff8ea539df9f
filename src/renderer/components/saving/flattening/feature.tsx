import { lazy } from 'react';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { flattenUi } from './flattenUi';

const FlattenHost = lazy(() => import('./FlattenHost'));

/** Copies in which comments, fields or layers are part of the pages. */
export const flatteningFeature: Feature = {
  commands: { saveFlattened: app => app.set(flattenUi, { open: true }) },
  dialogs: { flatten: () => useSlice(flattenUi).open && <FlattenHost /> },
};
