/*
 * Registers the command that opens the recipients dialog and the dialog itself, tied by the name
 * 'protectCertificates' in pageDialogs; its component is imported late.
 */
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileOpen } from '../../kit/dialogs/whileOpen';

export const recipientsFeature: Feature = {
  commands: { protectCertificates: app => app.set(pageDialogs, { open: 'protectCertificates' }) },
  dialogs: {
    certificateProtection: whileOpen(
      lateDialog(() => import('./CertificateProtectionHost')),
      'protectCertificates',
    ),
  },
};
