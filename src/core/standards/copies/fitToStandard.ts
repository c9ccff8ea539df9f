/*
 * Changes an open document in place to meet a standard for print, engineering or patents. Cleaning
 * comes first, then fonts and content streams, then the rule sets, and for printers also the trim
 * box, the output intent and the colours. The standard is declared after these changes, and a last
 * inspection looks for what is still broken. Two lists run through all of it and become the
 * report: what was fixed, and which issues are left.
 */
import { sanitizeDocument } from '../../cleaning/sanitizeDocument';
import { t } from '../../i18n';
import { declareStandards } from '../../metadata/declareStandards';
import { type PrintStandard, STANDARD_INFO } from '../../metadata/standard';
import { deleteEntries, entryAt, infoOf, nameAt, setEntries, textAt } from '../../pdf/objects';
import { type PDFDocument, PDFString } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import { embedMissingFonts } from '../../systemFonts/embedMissingFonts';
import { attachColors } from '../colors/attachColors';
import { findBroken } from '../findBroken';
import { embedShown } from '../fonts/mending/embedShown';
import { nonEmbeddedFonts } from '../fonts/missingFonts';
import { inspect } from '../inspection/inspection';
import { ALL_RULES } from '../rules/allRules';
import { lostContents } from '../rules/graphicsRules';
import { giveFonts } from './giveFonts';
import { cutLoops } from './mendContent';
import { changedLooks } from './opaque/changedLooks';
import { restrictToPdfA1 } from './opaque/restrictToPdfA1';
import type { PictureTools } from './pictureTools';
import type { PrintCopy, StandardExportReport } from './printCopy';
import { writePrintIntent } from './printIntent';
import { trimPages } from './trimPages';

/** Whether a standard knows neither transparency nor layers. */
const isOld = (standard: PrintStandard) => standard === 'X-1a' || standard === 'X-3';

/** Makes an opened document one for printers, engineers or the patent office. What can't be mended is in the report. */
export async function fitToStandard(
  doc: PDFDocument,
  copy: PrintCopy,
  tools: PictureTools,
  failedFields: readonly string[] = [],
): Promise<StandardExportReport> {
  const { standard } = copy;
  const fixed: string[] = [];
  const issues: string[] = [];
  // Zero and undefined both add nothing, so a step that found no work leaves no line in the
  // report.
  const tell = (count: number | undefined, text: (count: number) => string) => {
    if (count) fixed.push(text(count));
  };
  const isPatent = standard === 'USPTO';
  const isForPrinter = standard.startsWith('X-');

  // Scripts go for every standard, attachments for USPTO, X-1a and X-3, and comments, fillable
  // fields and bookmarks for USPTO alone. Running first, it spares the later steps what leaves
  // anyway.
  const removed = await sanitizeDocument(
    doc,
    {
      javascript: true,
      attachments: isPatent || isOld(standard),
      comments: isPatent,
      ...(isPatent && { formFields: 'flatten', bookmarks: true }),
    },
    { failedFields, pictures: tools.pictures },
  );
  tell(removed.scriptsRemoved, count => t('{count} script(s) retiré(s)', { count }));
  tell(removed.attachmentsRemoved, count => t('{count} pièce(s) jointe(s) retirée(s)', { count }));
  tell(removed.commentsRemoved, count => t('{count} commentaire(s) retiré(s)', { count }));
  tell(removed.fieldsRemoved, count => t('{count} champ(s) de formulaire aplati(s)', { count }));
  if (removed.keptFields)
    issues.push(t('Champs que les pages ne peuvent pas montrer : {join}.', { join: removed.keptFields.join(', ') }));

  const { embedded } = await embedMissingFonts(doc, undefined, true);
  // Lost contents are read from this inspection, before the mending changes the streams. The steps
  // after giveFonts use its result, which may be a newer inspection.
  const found = inspect(doc);
  issues.push(...lostContents(found));
  const before = await giveFonts(found);
  await cutLoops(before);
  embedded.push(...(await embedShown(before)));
  // Told only now, since embedMissingFonts and embedShown both add to the list.
  tell(embedded.length, count => t('{count} police(s) incorporée(s)', { count }));
  if (isOld(standard)) {
    const { transparencies, layers, changedPages } = await restrictToPdfA1(doc, tools);
    // The inspection has to learn of the redrawing before the rules get their new look from it.
    before.noteRedrawn();
    tell(transparencies, count => t('{count} transparence(s) rendue(s) opaque(s)', { count }));
    tell(layers, count => t('{count} calque(s) retiré(s)', { count }));
    if (changedPages.length) issues.push(changedLooks(changedPages, 'PDF/X-4'));
  }
  const seen = before.again();
  for (const rules of ALL_RULES) await rules.mend(seen, standard, tools);

  if (isForPrinter) {
    tell(trimPages(doc), count => t('Format fini (TrimBox) défini sur {count} page(s)', { count }));
    // The intent is written before the colours are attached, because attachColors needs its number
    // of components. X-1a is left out there, as it allows no colours tied to a profile.
    const intent = await writePrintIntent(doc, copy);
    fixed.push(intent.fixed);
    if (intent.issue) issues.push(intent.issue);
    if (standard !== 'X-1a' && (await attachColors(doc, intent.components)).isChanged)
      fixed.push(t('Couleurs sans profil rattachées à un profil'));
  }
  if (removed.bookmarksRemoved) fixed.push(t('Signets retirés'));

  // Read before a placeholder title is written, so that the report still mentions the missing
  // title.
  const title = textAt(infoOf(doc), 'Title') ?? '';
  if (!title.trim()) issues.push(t('Le document n’a pas de titre (Fichier › Propriétés).'));
  if (copy.creator) setEntries(informationOf(doc), { Creator: textString(copy.creator) });
  declare(doc, standard);
  if (!title) setEntries(informationOf(doc), { Title: textString(t('Sans titre')) });
  // Looks at the document again after the declaration, so that the issues are about the state
  // handed back.
  const finished = inspect(doc);
  const fonts = nonEmbeddedFonts(finished).join(', ');
  if (fonts) issues.push(t('Polices non incorporées : {fonts}', { fonts }));
  // Fonts already have an issue of their own that names them, so the line about fonts is dropped
  // here.
  issues.push(...findBroken(finished, standard).flatMap(({ line, text }) => (line === 'fonts' ? [] : text)));
  // The Set keeps one copy of an issue that was found both before and after the mending.
  return { standard, fixed, issues: [...new Set(issues)] };
}

/**
 * Registers a new dictionary in the trailer when there is none, so that callers can write to the
 * result without a check.
 */
function informationOf(doc: PDFDocument) {
  const known = infoOf(doc);
  if (known) return known;
  const info = doc.context.obj({});
  doc.context.trailerInfo.Info = doc.context.register(info);
  return info;
}

function declare(doc: PDFDocument, standard: PrintStandard) {
  const { declared } = STANDARD_INFO[standard];
  const info = informationOf(doc);
  // A Version in the catalog can outrank the one in the file header.
  deleteEntries(doc.catalog, 'Version');
  deleteEntries(info, 'GTS_PDFXVersion', 'GTS_PDFXConformance', 'ISO_PDFEVersion');
  // Comes after the deletions: a standard with nothing to declare still loses the marks of an
  // earlier one.
  if (!declared) return;
  // PDF/X wants a plain answer about trapping, so Unknown or a missing entry becomes False.
  if (standard === 'E-1') setEntries(info, { ISO_PDFEVersion: PDFString.of(declared) });
  else
    setEntries(info, {
      GTS_PDFXVersion: PDFString.of(declared),
      Trapped: nameAt(info, 'Trapped') === 'True' ? 'True' : 'False',
    });
  if (standard !== 'E-1' && !textAt(info, 'CreationDate')) setEntries(info, { CreationDate: entryAt(info, 'ModDate') });
  if (standard === 'X-1a') setEntries(info, { GTS_PDFXConformance: PDFString.of(declared) });
  declareStandards(doc, { print: standard });
}
