/*
 * Makes two reports that set the document beside another version, one from images of the pages and
 * one from the differences already listed, and opens each in a tab. Both turn the two versions
 * into shared blobs, work out the protection of the report and the covers for redacted content,
 * and hand all of it to the maker. The image report has no text comparison to lean on, so it runs
 * one of its own when the document has redaction marks. Opening and the closing message are common
 * to both.
 */
import { markedSentence } from '../../../../core/comparison/report/visualReport';
import type { VisualOptions } from '../../../../core/comparison/visual/precision';
import type { Protection } from '../../../../core/protection/saveProtected';
import { adoptForeignRedactions } from '../../../../core/redaction/zones';
import { t } from '../../../i18n';
import { compareWithDocument } from '../../../pdf/comparison/compareWithDocument';
import { makeDifferencedReport, makeVisualReport } from '../../../pdf/comparison/report/makeReports';
import type { ComparedFile } from '../../../pdf/comparison/report/pageComparer';
import type { DocumentFile } from '../../../pdf/opening/source';
import { sheetProtection } from '../../../pdf/printing/sheetProtection';
import { shareBytes } from '../../../pdf/workers/shareBytes';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { baseName, documentState, documentTitle, sourceLookup } from '../../../state/document/document';
import { passwordForTabs } from '../../../state/document/encryption';
import { mayCopy } from '../../../state/document/protection';
import { setNotice, setStatus } from '../../../state/frame/status';
import { allRemoved } from '../../../state/redaction/redactionTraces';
import { finishTyping } from '../../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { openFiles } from '../../files/opening/openDocuments';
import { isMarked, marksOn } from '../marksOn';
import { reported } from '../reported';

/** The document's pages beside those of another version, in a report of which each sheet shows what differs. */
export const compareVisually = (app: AppWindow, reference: DocumentFile, options: VisualOptions) =>
  app.run(t('comparaison visuelle'), async app => {
    // Checked before any work, since the report reproduces the content of the pages.
    if (!mayCopy(app)) return;
    // Redaction marks of other programs arrive with the comments, so the steps below that look for
    // marks need them read first.
    await allCommentsRead(app);
    const names = { document: app.get(documentTitle), reference: reference.name };
    // The reference comes first, at index 0, which is the position that marksOn names when
    // openIsOld is not set. Preparing the document also finishes pending typing, so the state read
    // further down includes it.
    const files = [await shareReference(reference), await presentFile(app)] as const;
    const protection = await protectionOf(app, reference);
    const marks = await visualMarks(app, reference);
    const onPage = app.track(t('Comparaison visuelle'));
    const pageCount = app.get(documentState).pages.length;
    const { bytes, counts } = await makeVisualReport(files, names, options, {
      onPage,
      protection,
      pageCount,
      coversOn: marks,
    });
    await openReport(app, reference, bytes, t('Comparaison visuelle - {name}.pdf', { name: app.get(baseName) }));
    tell(
      app,
      !!marks,
      t(
        'Comparaison visuelle : {identical} page(s) identique(s), {different} différente(s), {unmatched} sans correspondance. Rapport ouvert dans un nouvel onglet.',
        counts,
      ),
    );
  });

/** The differences that the panel lists, marked on the pages of both versions beside each other. */
export const openDifferencedReport = (app: AppWindow) =>
  app.run(t('rapport différencié'), async app => {
    const { outcome, compared } = await reported(app);
    if (!outcome || !compared || !mayCopy(app)) return;
    const { reference, pages } = compared;
    const title = app.get(documentTitle);
    // Awaited one after the other, the document first.
    const [open, other] = [await presentFile(app), await shareReference(reference)];
    const { openIsOld } = outcome.options;
    const coversOn = marksOn(pages, outcome);
    // The older version goes first. With openIsOld the reference is therefore second, at index 1,
    // in line with the position that marksOn gives for its covers; changing one order without the
    // other would cover the wrong side.
    const { bytes, shown } = await makeDifferencedReport(
      openIsOld ? [open, other] : [other, open],
      outcome,
      openIsOld ? { older: title, newer: reference.name } : { older: reference.name, newer: title },
      title,
      { onPage: app.track(t('Rapport différencié')), protection: await protectionOf(app, reference), coversOn },
    );
    await openReport(app, reference, bytes, t('Comparaison différenciée - {name}.pdf', { name: app.get(baseName) }));
    tell(
      app,
      !!coversOn,
      t(
        'Rapport différencié : {added} mot(s) ajouté(s), {removed} supprimé(s), {identical} identique(s) ; {shown} paire(s) de pages en vis-à-vis, ouvert dans un nouvel onglet.',
        { ...outcome.words, shown },
      ),
    );
  });

/** With the words that the reference has in the place of those that are marked for redaction. */
async function visualMarks(app: ActionWindow, reference: DocumentFile) {
  // Read after the document has been prepared, so that it includes what was still being typed.
  const { pages, extras, opened } = app.get(documentState);
  // Spares a whole text comparison when there is nothing to cover.
  if (!isMarked(pages)) return undefined;
  // Run just for the words of the reference that stand where the document has marks; its list of
  // differences is not used.
  const outcome = await compareWithDocument(
    pages,
    id => app.get(sourceLookup)(id),
    reference,
    {},
    { signal: app.signal, present: { extras, opened }, onProgress: label => app.track(() => label)(0, 1) },
  );
  return marksOn(pages, outcome);
}

/**
 * The added sentence about the marks goes out as a notice, while a plain result is a mere status.
 */
const tell = (app: AppWindow, hasMarks: boolean, done: string) =>
  hasMarks ? setNotice(app, `${done} ${markedSentence()}`) : setStatus(app, done);

/** A report is protected as the document is, or else as the reference: what only some may read stays so, also in recovery copies. */
async function protectionOf(app: ActionWindow, { bytes, password }: DocumentFile): Promise<Protection | undefined> {
  const document = app.get(documentState);
  const own = await sheetProtection(app, document, document.pages);
  // The document's own protection wins. Without a password for the reference there is nothing to
  // fall back on, and the result is undefined.
  if (own || !password) return own;
  const { keptEncryption } = await import('../../../../core/protection/keptEncryption');
  const security = await keptEncryption(bytes, password);
  // The password that opened the reference will open the report as well.
  return security ? { security, passwords: [password] } : undefined;
}

async function openReport(app: ActionWindow, { password }: DocumentFile, bytes: Uint8Array, name: string) {
  // Follows the same precedence as protectionOf, the document's password before the reference's,
  // so that the tab can open what was protected there.
  const own = await passwordForTabs(app, app.get(documentState).extras);
  await openFiles(app, [{ name, bytes, unsaved: true, password: own ?? password, removedTexts: allRemoved(app) }]);
}

const shareReference = async ({ bytes, password }: DocumentFile): Promise<ComparedFile> => ({
  blob: await shareBytes(bytes),
  password,
});

/** The document as a save would write it now, and without what other programs have marked for redaction. */
async function presentFile(app: ActionWindow): Promise<ComparedFile> {
  // Has to come before the state is read, or the last letters typed would be missing from the
  // comparison.
  finishTyping(app);
  const { pristine, sources, pages } = app.get(documentState);
  const [source] = sources;
  // An untouched document needs no build: the bytes of its first source are taken, along with
  // their password. Marks rule this out, because the marked content would still be in those bytes.
  if (pristine && source && !isMarked(pages)) return shareReference(source);
  const { signal } = app;
  const track = app.track(t('Préparation du document'));
  const { bytes } = await app.doc.build(adoptForeignRedactions(pages), { plain: true, signal, onProgress: track });
  // No password goes along here, unlike with a source taken as it is.
  return { blob: await shareBytes(bytes) };
}
