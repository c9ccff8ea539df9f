/*
 * Registers the properties command and its dialog, which meet in the `pageDialogs` state: the
 * command marks the dialog as open on its description tab, and `whileOpen` ties the dialog to that
 * mark.
 */
import { pageDialogs } from '../../state/pages/pageDialogs';
import type { Feature } from '../../window/feature';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { whileOpen } from '../kit/dialogs/whileOpen';

const OpenProperties = lateDialog(() => import('./OpenProperties'));

export const propertiesFeature: Feature = {
  commands: { properties: app => app.set(pageDialogs, { open: 'properties', propertiesTab: 'description' }) },
  dialogs: { properties: whileOpen(OpenProperties, 'properties') },
};
