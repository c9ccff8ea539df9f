import { sameBytes } from '../../../../core/pdf/strings';
import type { SignatureReport, VerifyOptions } from '../../../../core/signing/report';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { DocumentSource } from '../../../pdf/opening/source';
import { documentState, sourceLookup } from '../../../state/document/document';
import { panelState } from '../../../state/frame/panels';
import { setStatus } from '../../../state/frame/status';
import { loadValidityAt } from '../../../state/signing/signatureOptions';
import { type DocumentSignature, revocationCheck, signatureReports } from '../../../state/signing/signatureReports';
import type { AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';
import { isDoubtful, signatureStatusLabel } from './signatureStatus';

/** The files of the document, in the order of their first pages. */
export const filesInOrder = derive(
  ({ get }) => [get(documentState).pages, get(sourceLookup)],
  (pages, sourceOf) => [...new Set(pages.map(({ sourceId }) => sourceId))].flatMap(id => sourceOf(id) ?? []),
);

/** The ids of the document's files: the same text as long as these are the same, in this order. */
export const fileIds = derive(
  ({ get }) => [get(filesInOrder)],
  files => files.map(({ id }) => id).join('\n'),
);

/** The file that was opened, with the revisions that were saved behind it since. */
export async function withLaterVersions(app: AppWindow, { bytes }: DocumentSource) {
  const { file, pristine } = app.get(documentState);
  if (pristine || file?.location === undefined) return bytes;
  const stored = await app.platform.readFile(file.location).catch(() => undefined);
  const isLonger = stored && stored.bytes.length > bytes.length;
  return isLonger && sameBytes(stored.bytes.subarray(0, bytes.length), bytes) ? stored.bytes : bytes;
}

/** Of a file as it is stored: what was changed since is not in it. By default it is done as the user has chosen. */
export const checkFile = async (
  app: AppWindow,
  file: DocumentSource,
  { revocation, validityAt }: VerifyOptions = {
    revocation: app.get(revocationCheck).on,
    validityAt: loadValidityAt(),
  },
) =>
  app.platform.signing.verifySignatures(
    await withLaterVersions(app, file),
    compact({ revocation, validityAt, password: file.password }),
  );

/** A signature with its page as the document has it now; none when that page was deleted. */
function placed(app: AppWindow, { id }: DocumentSource, report: SignatureReport): DocumentSignature {
  const pageIndex = (report.page ?? 0) - 1;
  const index = app.get(documentState).pages.findIndex(page => page.sourceId === id && page.pageIndex === pageIndex);
  return { ...report, page: index < 0 ? null : index + 1, sourceId: id };
}

/** Checks the signatures of all files of the document, one file after the other. */
async function checkDocument(app: AppWindow) {
  const files = app.get(filesInOrder);
  const reports: DocumentSignature[] = [];
  for (const file of files) {
    for (const report of await checkFile(app, file)) {
      const field = files.length > 1 ? `${file.name} — ${report.field}` : report.field;
      reports.push(placed(app, file, { ...report, field }));
    }
  }
  return reports;
}

/** Checks all signatures and opens their dialog. The panel has the same ones. */
export const verifySignatures = (app: AppWindow) =>
  app.run(
    t('vérification des signatures'),
    async app => {
      setStatus(
        app,
        app.get(revocationCheck).on
          ? t('Vérification des signatures et de la révocation des certificats…')
          : t('Vérification des signatures…'),
      );
      const reports = await checkDocument(app);
      setStatus(app, '');
      app.set(signatureReports, { dialog: reports });
      if (app.get(panelState).open === 'signatures') app.set(signatureReports, { panel: reports, trouble: null });
    },
    { isBrief: true },
  );

/** For the panel, which stays until `signal` says that it needs them no more. */
export async function checkForPanel(app: AppWindow, signal: AbortSignal) {
  app.set(signatureReports, { panel: null, trouble: null });
  const found = await checkDocument(app).then(
    panel => ({ panel }),
    error => ({ trouble: describeLoadError(error) }),
  );
  if (!signal.aborted) app.set(signatureReports, found);
}

const isAgain = (old: DocumentSignature, report: SignatureReport) =>
  old.signedLength ? report.signedLength === old.signedLength : old.field.endsWith(report.field);

/** Whose signature it is, for a sentence. */
export const signerOf = ({ certificate, field }: SignatureReport) => certificate?.name || field;

export const verifyAgain = (app: AppWindow, old: DocumentSignature) =>
  app.run(
    t('vérification de la signature'),
    async app => {
      const file = app.get(sourceLookup)(old.sourceId);
      if (!file) return;
      setStatus(app, t('Vérification de la signature…'));
      const report = (await checkFile(app, file)).find(report => isAgain(old, report));
      if (!report) return setStatus(app, t('Cette signature n’est plus dans le fichier.'));
      const fresh = { ...report, field: old.field, page: old.page, sourceId: old.sourceId };
      const renewed = (list: readonly DocumentSignature[] | null) =>
        list?.map(one => (one === old ? fresh : one)) ?? null;
      const { dialog, panel } = app.get(signatureReports);
      app.set(signatureReports, { dialog: renewed(dialog), panel: renewed(panel) });
      setStatus(
        app,
        t('Signature de {who} vérifiée : {status}.', {
          who: signerOf(fresh),
          status: isDoubtful(fresh)
            ? t('{status}, identité non garantie', { status: signatureStatusLabel(fresh.status) })
            : signatureStatusLabel(fresh.status),
        }),
      );
    },
    { isBrief: true },
  );

/** A click on a signature of a page shows what is to be said of it. */
export const verifySignatureField = (app: AppWindow, file: DocumentSource, name: string) =>
  app.run(
    t('vérification de la signature'),
    async app => {
      setStatus(app, t('Vérification de la signature…'));
      // In a document of several files, its form may stand under a group of its own.
      const ownName = file.formGroup ? name.replace(`${file.formGroup}.`, '') : name;
      const report = (await checkFile(app, file)).find(({ field }) => field === ownName);
      setStatus(
        app,
        report
          ? ''
          : t('Le champ « {name} » n’est pas encore signé : Protection › Signature numérique pour le signer.', {
              name,
            }),
      );
      app.set(signatureReports, { dialog: report ? [placed(app, file, report)] : null });
    },
    { isBrief: true },
  );
