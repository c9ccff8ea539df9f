import { outlineNodes } from '../links/outlineTree';
import { countDestinations } from '../links/removeDestinations';
import { collectGarbage } from '../pdf/cleanup';
import { entryAt } from '../pdf/objects';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';
import { withAlternates } from './removeAlternates';
import { attachedOn, countAttachments } from './removeAttachments';
import { commentsOn } from './removeComments';
import { croppedPages } from './removeCroppedContent';
import { widgetsOn } from './removeFields';
import { hiddenLayerRefs } from './removeHiddenLayers';
import { countLinks } from './removeLinks';
import { hasMetadata } from './removeMetadata';
import { countScripts } from './removeScripts';
import type { SanitizeInventory } from './sanitizing';

/** What `sanitizeDocument` would take out of an opened document, with everything ticked. */
export function inventoryOf(doc: PDFDocument): SanitizeInventory {
  // Nobody would ever see what is garbage.
  collectGarbage(doc);
  const onPages = (found: (page: PDFPage) => readonly unknown[]) =>
    doc.getPages().reduce((count, page) => count + found(page).length, 0);
  return {
    metadata: hasMetadata(doc),
    scripts: countScripts(doc),
    attachments: countAttachments(doc),
    ...countLinks(doc),
    // Comments that hold a file are counted among the attachments.
    comments: onPages(commentsOn) - onPages(attachedOn),
    bookmarks: outlineNodes(doc).length,
    destinations: countDestinations(doc),
    fields: onPages(widgetsOn),
    hiddenLayers: hiddenLayerRefs(doc).length,
    croppedPages: croppedPages(doc).length,
    searchIndex: !!entryAt(doc.catalog, 'Search'),
    alternates: withAlternates(doc).length,
  };
}
