import type { CertificateReport } from '../../../../core/signing/report';
import { t } from '../../../i18n';
import type { DocumentSignature } from '../../../state/signatureReports';
import type { MenuEntry } from '../../kit/Menu';

/** What can be asked of a signature. Without its function, a thing is not offered. */
export interface SignatureActions {
  onVerifyOne?(report: DocumentSignature): void;
  /** From 1. */
  onGoToPage?(page: number): void;
  onSignedVersion?(report: DocumentSignature): void;
  onApprove?(report: DocumentSignature): void;
  onApproveTimestamp?(report: DocumentSignature): void;
}

/** A certificate with the title under which it is shown. */
export interface ShownCertificate {
  title: string;
  certificate: CertificateReport;
}

export const authorityName = (authority: CertificateReport | undefined) =>
  authority?.name || authority?.organization || '';

/** What this one offers now. */
export function choicesOf(report: DocumentSignature, actions: SignatureActions) {
  const { page, kind, certificate, certificates, timestampAuthority, timestampCertificates } = report;
  const { onGoToPage, onVerifyOne } = actions;
  const isDocumentTimestamp = kind === 'timestamp';
  const onReport = (action: ((report: DocumentSignature) => void) | undefined, isOffered: boolean) =>
    action && isOffered ? () => action(report) : undefined;
  const signer: ShownCertificate | null = certificate && {
    title: t('Certificat de {who}', { who: certificate.name || t('ce signataire') }),
    certificate,
  };
  const authority: ShownCertificate | null =
    timestampAuthority && !isDocumentTimestamp
      ? {
          title: t('Autorité d’horodatage — {who}', { who: timestampAuthority.name || '?' }),
          certificate: timestampAuthority,
        }
      : null;
  return {
    signer,
    authority,
    verify: onReport(onVerifyOne, true),
    goToPage: onGoToPage && page !== null ? () => onGoToPage(page) : undefined,
    openSignedVersion: onReport(actions.onSignedVersion, !!report.signedLength && report.laterRevisions > 0),
    approve: onReport(actions.onApprove, !!certificate && certificate.trust !== 'trusted' && !!certificates?.length),
    approveAuthority: onReport(
      actions.onApproveTimestamp,
      !!authority && authority.certificate.trust !== 'trusted' && !!timestampCertificates?.length,
    ),
  };
}

export function menuOf(
  report: DocumentSignature,
  actions: SignatureActions,
  onCertificate: (shown: ShownCertificate) => void,
): MenuEntry[] {
  const choices = choicesOf(report, actions);
  const entry = (label: string, onClick: (() => void) | undefined | null | false) =>
    onClick ? [{ label, onClick }] : [];
  const certificate = (label: string, shown: ShownCertificate | null) =>
    entry(label, shown && (() => onCertificate(shown)));
  return [
    entry(t('Vérifier cette signature'), choices.verify),
    entry(t('Afficher la page {page}', { page: report.page ?? '' }), choices.goToPage),
    certificate(t('Certificat du signataire…'), choices.signer),
    certificate(t('Certificat de l’autorité d’horodatage…'), choices.authority),
    entry(t('Version signée'), choices.openSignedVersion),
    entry(t('Approuver cette identité'), choices.approve),
    entry(t('Approuver l’autorité d’horodatage'), choices.approveAuthority),
  ].flat();
}
