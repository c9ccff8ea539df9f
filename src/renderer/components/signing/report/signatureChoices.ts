import type { CertificateReport } from '../../../../core/signing/report';
import { t } from '../../../i18n';
import type { DocumentSignature } from '../../../state/signing/signatureReports';
import type { AppWindow } from '../../../window/appWindow';
import type { MenuEntry } from '../../kit/menus/Menu';
import { verifyAgain } from './checkSignatures';
import {
  approveIdentity,
  approveTimestampAuthority,
  openSignedVersion,
  showChanges,
  showSignature,
} from './reportActions';

/** A certificate with the title under which it is shown. */
export interface ShownCertificate {
  title: string;
  certificate: CertificateReport;
}

const isToApprove = (certificate: CertificateReport | null, files: readonly string[] | undefined) =>
  !!certificate && certificate.trust !== 'trusted' && !!files?.length;

/** What can be done with a signature now. What it doesn't offer is not there. */
export function choicesOf(app: AppWindow, report: DocumentSignature) {
  const { page, kind, signedLength, laterRevisions, certificate } = report;
  // A time stamp of the whole document is itself signed by its authority.
  const timestampAuthority = (kind === 'signature' && report.timestampAuthority) || null;
  const onReport = (action: (app: AppWindow, report: DocumentSignature) => unknown, isOffered = true) =>
    isOffered ? () => void action(app, report) : undefined;
  const signer: ShownCertificate | null = certificate && {
    title: t('Certificat de {who}', { who: certificate.name || t('ce signataire') }),
    certificate,
  };
  const authority: ShownCertificate | null = timestampAuthority && {
    title: t('Autorité d’horodatage — {who}', { who: timestampAuthority.name || '?' }),
    certificate: timestampAuthority,
  };
  return {
    signer,
    authority,
    verify: onReport(verifyAgain),
    goToPage: onReport(showSignature, page !== null),
    openSignedVersion: onReport(openSignedVersion, !!signedLength && laterRevisions > 0),
    showChanges: onReport(showChanges, !!signedLength && laterRevisions > 0),
    approve: onReport(approveIdentity, isToApprove(certificate, report.certificates)),
    approveAuthority: onReport(
      approveTimestampAuthority,
      isToApprove(timestampAuthority, report.timestampCertificates),
    ),
  };
}

export function menuOf(
  app: AppWindow,
  report: DocumentSignature,
  onCertificate: (shown: ShownCertificate) => void,
): MenuEntry[] {
  const choices = choicesOf(app, report);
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
    entry(t('Changements depuis'), choices.showChanges),
    entry(t('Approuver cette identité'), choices.approve),
    entry(t('Approuver l’autorité d’horodatage'), choices.approveAuthority),
  ].flat();
}
