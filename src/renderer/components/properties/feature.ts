import { pageDialogs } from '../../state/pages/pageDialogs';
import type { Feature } from '../../window/feature';
import { lateDialog } from '../kit/lateDialog';
import { whileOpen } from '../kit/whileOpen';

const OpenProperties = lateDialog(() => import('./OpenProperties'));

export const propertiesFeature: Feature = {
  commands: { properties: app => app.set(pageDialogs, { open: 'properties', propertiesTab: 'description' }) },
  dialogs: { properties: whileOpen(OpenProperties, 'properties') },
};
