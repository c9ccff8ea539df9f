import type { CompareOutcome } from '../../../../core/comparison/difference';
import type { VisualOptions } from '../../../../core/comparison/visual/precision';
import type { Protection } from '../../../../core/protection/saveProtected';
import { t } from '../../../i18n';
import type { ComparedFile } from '../../../pdf/comparison/report/comparingWorker';
import { makeDifferencedReport, makeVisualReport } from '../../../pdf/comparison/report/makeReports';
import type { DocumentFile } from '../../../pdf/opening/source';
import { sheetProtection } from '../../../pdf/printing/sheetProtection';
import { shareBytes } from '../../../pdf/workers/shareBytes';
import { baseName, documentState, documentTitle } from '../../../state/document/document';
import { passwordForTabs } from '../../../state/document/encryption';
import { mayCopy } from '../../../state/document/protection';
import { setStatus } from '../../../state/frame/status';
import { finishTyping } from '../../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { openFiles } from '../../files/opening/openDocuments';

/** The document's pages beside those of another version, in a report of which each sheet shows what differs. */
export const compareVisually = (app: AppWindow, reference: DocumentFile, options: VisualOptions) =>
  app.run(t('comparaison visuelle'), async app => {
    if (!mayCopy(app)) return;
    const names = { document: app.get(documentTitle), reference: reference.name };
    const files = [await shareReference(reference), await presentFile(app)] as const;
    const protection = await protectionOf(app, reference);
    const onPage = app.track(t('Comparaison visuelle'));
    const pageCount = app.get(documentState).pages.length;
    const { bytes, counts } = await makeVisualReport(files, names, options, { onPage, protection, pageCount });
    await openReport(app, reference, bytes, t('Comparaison visuelle - {name}.pdf', { name: app.get(baseName) }));
    setStatus(
      app,
      t(
        'Comparaison visuelle : {identical} page(s) identique(s), {different} différente(s), {unmatched} sans correspondance. Rapport ouvert dans un nouvel onglet.',
        counts,
      ),
    );
  });

/** The differences that the panel lists, marked on the pages of both versions beside each other. */
export const openDifferencedReport = (app: AppWindow, outcome: CompareOutcome, reference: DocumentFile) =>
  app.run(t('rapport différencié'), async app => {
    if (!mayCopy(app)) return;
    const title = app.get(documentTitle);
    const [open, other] = [await presentFile(app), await shareReference(reference)];
    const { openIsOld } = outcome.options;
    const { bytes, shown } = await makeDifferencedReport(
      openIsOld ? [open, other] : [other, open],
      outcome,
      openIsOld ? { older: title, newer: reference.name } : { older: reference.name, newer: title },
      title,
      { onPage: app.track(t('Rapport différencié')), protection: await protectionOf(app, reference) },
    );
    await openReport(app, reference, bytes, t('Comparaison différenciée - {name}.pdf', { name: app.get(baseName) }));
    setStatus(
      app,
      t(
        'Rapport différencié : {added} mot(s) ajouté(s), {removed} supprimé(s), {identical} identique(s) ; {shown} paire(s) de pages en vis-à-vis, ouvert dans un nouvel onglet.',
        { ...outcome.words, shown },
      ),
    );
  });

/**
 * The report is protected as the document, or else as the reference: what only some may read stays so, also in recovery
 * copies.
 */
async function protectionOf(app: ActionWindow, { bytes, password }: DocumentFile): Promise<Protection | undefined> {
  const document = app.get(documentState);
  const own = await sheetProtection(app, document, document.pages);
  if (own || !password) return own;
  const { keptEncryption } = await import('../../../../core/protection/keptEncryption');
  const security = await keptEncryption(bytes, password);
  return security ? { security, passwords: [password] } : undefined;
}

async function openReport(app: ActionWindow, { password }: DocumentFile, bytes: Uint8Array, name: string) {
  const own = await passwordForTabs(app, app.get(documentState).extras);
  await openFiles(app, [{ name, bytes, unsaved: true, password: own ?? password }]);
}

const shareReference = async ({ bytes, password }: DocumentFile): Promise<ComparedFile> => ({
  blob: await shareBytes(bytes),
  password,
});

/** The document as a save would write it now. */
async function presentFile(app: ActionWindow): Promise<ComparedFile> {
  finishTyping(app);
  const { pristine, sources } = app.get(documentState);
  const [source] = sources;
  if (pristine && source) return shareReference(source);
  const { signal } = app;
  const track = app.track(t('Préparation du document'));
  const { bytes } = await app.doc.build(undefined, { plain: true, signal, onProgress: track });
  return { blob: await shareBytes(bytes) };
}
