import { redactionDialogs } from '../../../state/redactionStyle';
import type { Feature } from '../../../window/feature';
import { RedactionStyleHost, RedactPagesHost } from './hosts';

export const redactionDialogsFeature: Feature = {
  commands: {
    redactStyle: app => app.set(redactionDialogs, { open: 'style' }),
    redactPages: app => app.set(redactionDialogs, { open: 'pages' }),
  },
  dialogs: { redactionStyle: RedactionStyleHost, redactPages: RedactPagesHost },
};
