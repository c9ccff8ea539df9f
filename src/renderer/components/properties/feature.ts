import { lazy } from 'react';
import { pageDialogs } from '../../state/pages/pageDialogs';
import type { Feature } from '../../window/feature';
import { whileOpen } from '../kit/whileOpen';

const OpenProperties = lazy(() => import('./OpenProperties'));

export const propertiesFeature: Feature = {
  commands: { properties: app => app.set(pageDialogs, { open: 'properties', propertiesTab: 'description' }) },
  dialogs: { properties: whileOpen(OpenProperties, 'properties') },
};
