/*
 * Ties the certificate dialog to the open document and to the platform. The dialog starts from the
 * certificates held in the document's extras and gets functions that pick files, read
 * certificates, and list or extend the trusted identities. What it applies goes back into the
 * extras, with a word in the status line.
 */
import type { CertificateProtection } from '../../../../core/pdf/encryption/certificateProtection';
import { isProtected } from '../../../../core/protection/security';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { CertificateProtectionDialog } from './CertificateProtectionDialog';
import { saveCertificatePlan } from './saveCertificatePlan';

const CERTIFICATES = { name: t('Certificats'), extensions: ['cer', 'crt', 'pem', 'der'] };

export default function CertificateProtectionHost({ onClose }: { onClose(): void }) {
  const app = useAppWindow();
  const { platform } = app;
  const value = useSlice(documentState, ({ extras }) => extras.certificates) ?? null;

  function apply(certificates: CertificateProtection | null) {
    // Compared by identity: the very object that is already there changes nothing and shows no
    // status, while an equal copy counts as a change.
    if (certificates === value) return;
    // Certificates and password security exclude each other: setting the one clears the other.
    // Removing the certificates leaves the security as it stands.
    app.doc.updateExtras(extras => ({ ...extras, certificates, security: certificates ? null : extras.security }));
    setStatus(
      app,
      certificates
        ? t('Chiffrement par certificat : il prendra effet à l’enregistrement.')
        : t('Chiffrement par certificat retiré.'),
    );
  }

  return (
    <CertificateProtectionDialog
      value={value}
      hasPassword={isProtected(app.get(documentState).extras.security)}
      pickCertificates={() => platform.pickFiles(t('Certificats des destinataires'), [CERTIFICATES], true)}
      readRecipient={platform.certificates.readRecipient}
      contacts={platform.signing.trust.list}
      addContacts={files => platform.signing.trust.add(files, false)}
      readOwn={async (p12, password) => (await platform.signing.publicCertificate({ p12, password })).der}
      onSavePlan={saveCertificatePlan}
      onApply={apply}
      onClose={onClose}
    />
  );
}
