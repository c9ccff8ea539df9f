/*
 * Registers the properties command and its dialog, which share one flag: the command sets `open`,
 * and the host renders the dialog while it is set.
 */
import { lazy } from 'react';
import { propertiesDialog } from '../../state/properties';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';

/**
 * The import starts when the component is first rendered, so the dialog's code is not loaded
 * before it is first opened.
 */
const OpenProperties = lazy(() => import('./OpenProperties'));

function PropertiesHost() {
  const { open } = useSlice(propertiesDialog);
  return open && <OpenProperties />;
}

export const propertiesFeature: Feature = {
  commands: { properties: app => app.set(propertiesDialog, { open: true }) },
  dialogs: { properties: PropertiesHost },
};
