import { removeStructure } from '../accessibility/tagging/removeStructure';
import { type Losses, noLosses } from '../document/losses';
import { annotations, type PageAnnotation } from '../pdf/annotations';
import { deleteEntries, entryAt, itemsAt, nameAt, setList } from '../pdf/objects';
import type { PDFDocument, PDFObject } from '../pdf/pdflib';
import type { CleanOptions, CleanReport } from './cleanOptions';
import { fontListMatcher } from './fontLists';
import { loseAnnotations } from './loseAnnotations';
import { removeAlternates } from './removeAlternates';
import { removeAttachments } from './removeAttachments';
import { removeBookmarks } from './removeBookmarks';
import { removeComments } from './removeComments';
import { isCommonFont, removeCommonFonts } from './removeCommonFonts';
import { removeScripts } from './removeScripts';
import { settleLosses } from './settleLosses';
import { validLink } from './validLink';

/** Takes out of an opened document what only makes it larger for who reads it. */
export function cleanPdf(doc: PDFDocument, options: CleanOptions): CleanReport {
  const losses = noLosses();
  const isNever = fontListMatcher(options.neverEmbed ?? '');
  dropMissingAnnotations(doc);
  // The members are computed in this order: whoever comes first counts what two would remove.
  const report: CleanReport = {
    alternates: options.alternates ? removeAlternates(doc, losses) : 0,
    commonFonts: options.commonFonts ? removeCommonFonts(doc, isCommonFont) : 0,
    neverFonts: isNever ? removeCommonFonts(doc, isNever) : 0,
    tags: options.tags && removeTags(doc),
    thumbnails: options.thumbnails ? removeFromPages(doc, 'Thumb') : 0,
    metadata: options.metadata && removeXmp(doc),
    comments: options.comments ? removeComments(doc, losses) : 0,
    attachments: options.attachments ? removeAttachments(doc, losses) : 0,
    invalidLinks: options.invalidLinks ? removeInvalidLinks(doc, losses) : 0,
    bookmarks: options.bookmarks && removeOutline(doc),
    scripts: options.scripts ? removeScripts(doc) : 0,
  };
  settleLosses(doc, losses);
  // An index repeats what they said.
  if (report.comments || report.attachments || report.bookmarks) deleteEntries(doc.catalog, 'Search');
  return report;
}

function dropMissingAnnotations(doc: PDFDocument) {
  for (const { node } of doc.getPages()) {
    const entries = itemsAt(node, 'Annots');
    const found = entries.filter(entry => doc.context.lookup(entry));
    if (found.length < entries.length) setList(node, 'Annots', found);
  }
}

function removeTags(doc: PDFDocument): boolean {
  const { catalog } = doc;
  const hasTags = !!entryAt(catalog, 'StructTreeRoot') || !!entryAt(catalog, 'MarkInfo');
  removeStructure(doc);
  deleteEntries(catalog, 'MarkInfo');
  return hasTags;
}

function removeFromPages(doc: PDFDocument, key: string): number {
  const having = doc.getPages().filter(({ node }) => entryAt(node, key));
  for (const { node } of having) deleteEntries(node, key);
  return having.length;
}

/** Title and author stay in the document's properties. */
function removeXmp(doc: PDFDocument): boolean {
  const hadOwn = !!entryAt(doc.catalog, 'Metadata');
  deleteEntries(doc.catalog, 'Metadata');
  removeFromPages(doc, 'Metadata');
  return hadOwn;
}

function removeInvalidLinks(doc: PDFDocument, losses: Losses): number {
  const pages = doc.getPages();
  const refs = new Set<PDFObject>(pages.map(page => page.ref));
  const isDead = ({ dict }: PageAnnotation) =>
    nameAt(dict, 'Subtype') === 'Link' && !validLink(dict, refs, pages.length);
  const count = pages.flatMap(annotations).filter(isDead).length;
  for (const page of pages) loseAnnotations(page, isDead, losses);
  return count;
}

function removeOutline(doc: PDFDocument): boolean {
  const hadOne = !!entryAt(doc.catalog, 'Outlines');
  removeBookmarks(doc);
  return hadOne;
}
