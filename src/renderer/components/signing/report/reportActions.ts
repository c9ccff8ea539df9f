import { safeFileName } from '../../../../core/pages/splitting/fileNames';
import { latin1Bytes } from '../../../../core/pdf/strings';
import type { CertificateReport } from '../../../../core/signing/report';
import { withoutPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { sourceLookup } from '../../../state/document/document';
import { openOptions } from '../../../state/frame/frame';
import { setStatus } from '../../../state/frame/status';
import { type DocumentSignature, signatureReports } from '../../../state/signing/signatureReports';
import { versionsUi } from '../../../state/versions';
import { goTo } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { openDocuments } from '../../files/opening/openDocuments';
import { checkFile, signerOf, verifySignatures, withLaterVersions } from './checkSignatures';

export const authorityName = (authority: CertificateReport | undefined) =>
  authority?.name || authority?.organization || '';

export const closeReports = (app: AppWindow) => app.set(signatureReports, { dialog: null });

/** Shows the page of a signature, without the dialog that lies over it. */
export function showSignature(app: AppWindow, { page }: DocumentSignature) {
  closeReports(app);
  return page !== null && goTo(app, page - 1);
}

/** The file as it was when this signature was made, beside the document. */
export async function openSignedVersion(app: AppWindow, signature: DocumentSignature) {
  const file = app.get(sourceLookup)(signature.sourceId);
  if (!file || !signature.signedLength) return;
  closeReports(app);
  const name = t('{replace} (version signée par {x}).pdf', {
    replace: withoutPdf(file.name),
    x: safeFileName(signerOf(signature)),
  });
  await openDocuments(app, [
    [{ name, bytes: (await withLaterVersions(app, file)).slice(0, signature.signedLength), unsaved: true }],
  ]);
}

/** What a reader of the file sees differently from who has signed it. */
export const showChanges = (app: AppWindow, signature: DocumentSignature) =>
  app.run(t('comparaison des versions'), async app => {
    const file = app.get(sourceLookup)(signature.sourceId);
    const { signedLength, certification } = signature;
    if (!file || !signedLength) return;
    const { askVersions } = await import('../../../pdf/versions/askVersions');
    const stored = await withLaterVersions(app, file);
    // As the reports judge it: a forged signature is no signature.
    const forged = (await checkFile(app, file, { revocation: false, validityAt: 'signing' })).filter(
      ({ status, integrity, signatureValid }) => status === 'invalid' && !(integrity && signatureValid),
    );
    const about = { signedLength, password: file.password, certification, unproved: forged.map(({ field }) => field) };
    const changes = await askVersions({ file: stored }, 'changes', about, app.signal);
    app.set(versionsUi, { open: 'changes', changes: { ...changes, who: signerOf(signature) } });
  });

/** The first of these certificates is trusted from now on, and everything is said anew. */
const approve = (app: AppWindow, [own]: readonly string[] = [], approved: string) =>
  app.run(t('approbation'), async app => {
    if (!own) return;
    const added = await app.platform.signing.trust.add([latin1Bytes(atob(own))], false);
    if (added === null) return;
    closeReports(app);
    await verifySignatures(app);
    setStatus(app, approved);
  });

export const approveIdentity = (app: AppWindow, { certificate, certificates }: DocumentSignature) =>
  approve(
    app,
    certificates,
    t('Identité de {x} approuvée sur ce poste.', { x: certificate?.name || t('ce signataire') }),
  );

export const approveTimestampAuthority = (app: AppWindow, signature: DocumentSignature) =>
  approve(
    app,
    signature.timestampCertificates,
    t('Autorité d’horodatage {x} approuvée sur ce poste.', { x: authorityName(signature.timestampAuthority) }),
  );

export function openSignatureOptions(app: AppWindow) {
  closeReports(app);
  openOptions(app, 'signatures');
}
