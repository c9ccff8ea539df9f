import { isOnScreen } from '../content/annotationDrawings';
import { concernTags, noLosses } from '../document/losses';
import { giveAnswersLooks } from '../forms/answers/giveAnswersLooks';
import { removeDestinations } from '../links/removeDestinations';
import { collectGarbage } from '../pdf/cleanup';
import { deleteEntries, dictAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import type { Pictures } from '../redaction/pictures';
import { finishStructure } from '../structure/finishStructure';
import { removeAlternates } from './removeAlternates';
import { removeAttachments } from './removeAttachments';
import { removeBookmarks } from './removeBookmarks';
import { removeComments } from './removeComments';
import { removeCroppedContent } from './removeCroppedContent';
import { flattenFields, removeFields } from './removeFields';
import { removeHiddenLayers } from './removeHiddenLayers';
import { removeLinks } from './removeLinks';
import { removeMetadata } from './removeMetadata';
import { removeScripts } from './removeScripts';
import type { SanitizeOptions, SanitizeReport } from './sanitizing';
import { settleLosses } from './settleLosses';

interface Circumstances {
  /** The full names of fields that have refused the answers which the user gave: their pages can't show these. */
  failedFields?: readonly string[];
  /** Without them, cropped scans in rare compressions keep what is hidden of them. */
  pictures?: Pictures | undefined;
  /** For the journal. */
  onRefusal?(reason: unknown): void;
}

/**
 * Takes out of an opened document what the options name, and all that repeats it. With the metadata, `forgetEditing` must
 * follow once the document has its tags.
 */
export async function sanitizeDocument(
  doc: PDFDocument,
  options: SanitizeOptions,
  { failedFields = [], pictures, onRefusal }: Circumstances = {},
): Promise<SanitizeReport> {
  // What nothing leads to any more is not to be counted.
  let objectsRemoved = collectGarbage(doc);
  const losses = noLosses();
  // As long as scripts tell how numbers and dates are written.
  if (options.formFields === 'flatten') await giveAnswersLooks(doc, isOnScreen);
  const report: SanitizeReport = {
    metadataRemoved: false,
    scriptsRemoved: options.javascript ? removeScripts(doc) : 0,
    attachmentsRemoved: options.attachments ? removeAttachments(doc, losses) : 0,
    linksRemoved: options.links ? removeLinks(doc, losses, options.allLinks) : 0,
    commentsRemoved: options.comments ? removeComments(doc, losses) : 0,
    bookmarksRemoved: options.bookmarks ? removeBookmarks(doc) : 0,
    destinationsRemoved: options.destinations ? removeDestinations(doc) : 0,
    fieldsRemoved: options.formFields === 'remove' ? removeFields(doc, losses) : 0,
    hiddenLayersRemoved: 0,
    objectsRemoved: 0,
  };
  if (options.formFields === 'flatten') {
    const { removed, keptFields } = await flattenFields(doc, losses, failedFields);
    report.fieldsRemoved = removed;
    if (keptFields.length) report.keptFields = keptFields;
  }
  if (options.hiddenLayers) report.hiddenLayersRemoved = await removeHiddenLayers(doc, losses);
  if (options.croppedContent) {
    const { cleaned, left } = await removeCroppedContent(doc, losses, pictures);
    report.croppedPagesCleaned = cleaned;
    report.croppedPagesLeft = left;
  }
  if (options.alternates) report.alternatesRemoved = removeAlternates(doc, losses);
  settleLosses(doc, losses, onRefusal);
  // Tags may still tell of pages that another program has removed.
  if (!concernTags(losses)) finishStructure(doc);
  if (options.metadata) {
    removeMetadata(doc);
    report.metadataRemoved = true;
  }

  // An index repeats the text of all that was there.
  if (options.searchIndex || Object.values(report).some(Boolean)) deleteEntries(doc.catalog, 'Search');
  if (dictAt(doc.catalog, 'Names')?.keys().length === 0) deleteEntries(doc.catalog, 'Names');
  objectsRemoved += collectGarbage(doc);
  return { ...report, objectsRemoved };
}
