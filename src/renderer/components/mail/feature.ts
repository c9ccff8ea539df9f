/*
 * Registers the `sendMail` command and the dialog it leads to, whose code is loaded by a dynamic
 * import.
 */
import { asksBeforeMail, openSendMail } from '../../state/cleaning';
import type { Feature } from '../../window/feature';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { whileOpen } from '../kit/dialogs/whileOpen';

const SendMailHost = lateDialog(() => import('./SendMailHost'));

/**
 * `asksBeforeMail` goes first: a truthy answer from it keeps `openSendMail` from being called.
 */
export const mailFeature: Feature = {
  commands: { sendMail: app => asksBeforeMail(app) || openSendMail(app) },
  dialogs: { mail: whileOpen(SendMailHost, 'sendMail') },
};
