/*
 * Turns an open document into an archive copy in place: first content is taken out, then fonts are
 * embedded and content streams repaired, and last the rule sets run. The steps share the record of
 * losses and a chain of inspections, in which giveFonts may replace the first one and again()
 * follows each later round of edits. The report joins counts gathered on the way with what the
 * last inspection still finds. Nothing is saved here: the caller gets the report and holds the
 * changed document.
 */
import { removeAttachments } from '../../cleaning/removeAttachments';
import { removeScripts } from '../../cleaning/removeScripts';
import { settleLosses } from '../../cleaning/settleLosses';
import { isOnScreen } from '../../content/annotationDrawings';
import { noLosses } from '../../document/losses';
import { giveAnswersLooks } from '../../forms/answers/giveAnswersLooks';
import { t } from '../../i18n';
import { isInvoice } from '../../metadata/declareStandards';
import { pdfaPartOf, type Standard } from '../../metadata/standard';
import { producer } from '../../metadata/storedInfo';
import { allDicts, collectGarbage } from '../../pdf/cleanup';
import { deleteEntries, dictAt, entryAt, infoOf, setEntries } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import { embedMissingFonts } from '../../systemFonts/embedMissingFonts';
import { attachedCmyk } from '../colors/settleColors';
import { embedShown } from '../fonts/mending/embedShown';
import { inspect } from '../inspection/inspection';
import { ALL_RULES } from '../rules/allRules';
import { lostContents } from '../rules/graphicsRules';
import type { ArchiveCopy, PdfAExportReport } from './archiveCopy';
import { completeParts } from './completeParts';
import { giveFonts } from './giveFonts';
import { keepFilesOfComments, leaveOutHidden } from './leaveOutHidden';
import { cutLoops } from './mendContent';
import { changedLooks } from './opaque/changedLooks';
import { restrictToPdfA1 } from './opaque/restrictToPdfA1';
import type { PictureTools } from './pictureTools';
import { reportOf } from './reportOf';

/** Makes an opened document one for the archive: whatever the rules of its level find is mended, or named in the report. */
export async function archiveDocument(
  doc: PDFDocument,
  copy: ArchiveCopy,
  tools: PictureTools,
): Promise<PdfAExportReport> {
  const { part, conformance } = pdfaPartOf(copy.level);
  const losses = noLosses();
  // What nothing leads to any more is not to be counted.
  collectGarbage(doc);
  // As long as scripts tell how numbers and dates are written.
  await giveAnswersLooks(doc, isOnScreen);
  // Part 3 keeps attached files whatever its conformance, and 4f keeps them through its F. A level
  // such as 2b meets neither test, so its files go and are counted below.
  const keepsFiles = part === 3 || conformance === 'F';
  if (keepsFiles) keepFilesOfComments(doc);
  // One list serves the removal of attachments, the removal of scripts and completeParts. It is
  // gathered here, so dictionaries made by later steps are not in it.
  const dicts = allDicts(doc);
  const attachmentsRemoved = keepsFiles ? 0 : removeAttachments(doc, losses, dicts);
  // Only a copy that did lose attachments can stop being an invoice. The flag adds a sentence to
  // the remaining issues.
  const losesInvoice = attachmentsRemoved > 0 && isInvoice(doc);
  const scriptsRemoved = removeScripts(doc, dicts);
  const hiddenRemoved = await leaveOutHidden(doc, losses);
  completeParts(doc, dicts);
  settleLosses(doc, losses);
  // Thumbnails show the pages as they were, in colours of their own.
  for (const { node } of doc.getPages()) deleteEntries(node, 'Thumb');
  deleteEntries(doc.catalog, 'Search');
  // Goes only when the dictionary exists and is empty: a missing one gives undefined, which is not
  // 0.
  if (dictAt(doc.catalog, 'Names')?.keys().length === 0) deleteEntries(doc.catalog, 'Names');
  // The fonts of new pictures are not there yet.
  await doc.flush();
  // Comes before the first inspection, so that this one already meets the embedded fonts. The list
  // of names grows again when embedShown has run.
  const { embedded } = await embedMissingFonts(doc, undefined, true);
  const found = inspect(doc);
  // Read before the content is mended, because cutLoops and the rules may change what gave rise to
  // it.
  const lost = lostContents(found);
  // May be the same inspection or a new one, so the steps below work on this result and no longer
  // on the first.
  const before = await giveFonts(found);
  await cutLoops(before);
  embedded.push(...(await embedShown(before)));
  // PDF/A-1 knows no transparency and no layers. For the other parts this stays undefined, and the
  // report then has none of the fields that depend on it.
  const opaque = part === 1 ? await restrictToPdfA1(doc, tools) : undefined;
  if (opaque) before.noteRedrawn();

  // An archive for attached files that has none is no such archive.
  const level = copy.level === '4f' && !entryAt(dictAt(doc.catalog, 'Names'), 'EmbeddedFiles') ? '4' : copy.level;
  // Built from the adjusted level: a 4f copy without embedded files is mended and reported as A-4.
  const standard: Standard = `A-${level}`;
  // Comes before again(), so that the rules meet the information dictionary as the copy will have
  // it.
  signAs(doc, copy.creator ?? t('Ostrel PDF'));
  const seen = before.again();
  for (const rules of ALL_RULES) await rules.mend(seen, standard, tools);
  const cmyk = seen.once(attachedCmyk);
  // Waits until the signing and the rules, which work with the information dictionary, are done,
  // and still precedes the last inspection, so that the report is about the final state.
  if (part === 4) doc.context.trailerInfo.Info = undefined;

  // The remaining issues are split off because the result merges them with the earlier losses,
  // while the other facts pass through unchanged.
  const { remaining, ...told } = reportOf(seen.again(), level, opaque?.jpxImages);
  return {
    level,
    cmykImages: cmyk.images,
    cmykContent: cmyk.content,
    ...told,
    fontsEmbedded: [
      ...new Set(embedded.map(({ original, family }) => (original === family ? family : `${original} → ${family}`))),
    ],
    scriptsRemoved,
    attachmentsRemoved,
    hiddenRemoved,
    protectionRemoved: false,
    ...(opaque && {
      transparenciesRemoved: opaque.transparencies,
      layersRemoved: opaque.layers,
      jpxImages: opaque.jpxImages,
    }),
    remaining: [
      ...lost.filter(text => !remaining.includes(text)),
      ...(losesInvoice
        ? [
            t(
              'Ce n’est plus une facture électronique : son fichier de données (Factur-X) n’est pas dans la copie. PDF/A-3b le garde.',
            ),
          ]
        : []),
      ...(opaque?.changedPages.length ? [changedLooks(opaque.changedPages, 'PDF/A-2')] : []),
      ...remaining,
    ],
  };
}

/** The copy has its own maker and identifier, and keeps the day on which the document was made. */
function signAs(doc: PDFDocument, creator: string) {
  const info = infoOf(doc);
  if (!info) return;
  // A document made on Monday and changed on Friday keeps Monday. Friday serves only when no
  // creation date is there.
  const date = entryAt(info, 'CreationDate') ?? entryAt(info, 'ModDate');
  setEntries(info, { Creator: textString(creator), Producer: textString(producer()), CreationDate: date });
  deleteEntries(info, 'Trapped');
  doc.context.trailerInfo.ID = undefined;
}
