import { pageDialogs } from '../../state/pages/pageDialogs';
import type { Feature } from '../../window/feature';
import { lateDialog } from '../kit/lateDialog';
import { whileOpen } from '../kit/whileOpen';

const SendMailHost = lateDialog(() => import('./SendMailHost'));

export const mailFeature: Feature = {
  commands: { sendMail: app => app.set(pageDialogs, { open: 'sendMail' }) },
  dialogs: { mail: whileOpen(SendMailHost, 'sendMail') },
};
