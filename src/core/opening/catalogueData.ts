import { compact } from '../../shared/compact';
import { isRecord, parseJson } from '../../shared/json';
import { accessibilitySteps, type StoredAccessibility } from '../accessibility/storedAccessibility';
import { readPortfolio } from '../attachments/readPortfolio';
import { readSettings } from '../decorations/settingsInFile';
import { type DocumentExtras, EMPTY_EXTRAS } from '../document/extras';
import { type PageRef, placeholderId } from '../document/pageRef';
import { conditionalGroups, editorGroups } from '../document/readLayers';
import { countFields, type FieldCounts } from '../forms/file/countFields';
import { claimsPdfUa } from '../metadata/claimsPdfUa';
import { readInfo } from '../metadata/storedInfo';
import type { Pause } from '../pdf/file/readFile';
import { objectId, textAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { withPauses } from '../pdf/steps';
import { readEmbeddedIndex } from '../search/storedIndex';
import { readPageNames } from '../sharedReview/pageNames';
import { hasLayoutTags } from '../structure/readStructure';

/** What is known of a file without a look at what its pages hold, which in a long document takes longer than to open it. */
export interface CatalogueData extends FieldCounts, StoredAccessibility {
  /** For `takeOver`. */
  extras: DocumentExtras;
  /** The groups of what the editor has added to the pages, by their `objectId`. */
  editorLayerIds: string[];
  /** Of a document in a shared review: see `readPageNames`. */
  pageNames?: readonly Pick<PageRef, 'reviewName' | 'reviewStamp'>[];
}

export async function catalogueDataOf(
  doc: PDFDocument,
  bytes: Uint8Array,
  pause: Pause = () => undefined,
): Promise<CatalogueData> {
  const accessibility = await withPauses(accessibilitySteps(doc), pause);
  const extras = readExtras(doc, bytes);
  const pageNames = extras.review && readPageNames(readReview(doc).pages);
  return {
    ...(await countFields(doc, pause)),
    ...accessibility,
    extras: {
      ...extras,
      ...(accessibility.structure === 'editor' && {
        tagging: true,
        ...(hasLayoutTags(doc) && { tagLayout: true }),
      }),
      ...(accessibility.structure !== 'none' && claimsPdfUa(doc) && { pdfua: true }),
    },
    editorLayerIds: [...editorGroups(doc), ...conditionalGroups(doc)].map(objectId),
    ...(pageNames?.length && { pageNames }),
  };
}

function readReview(doc: PDFDocument): Record<string, unknown> {
  const review = parseJson(textAt(doc.catalog, 'OPdfReview'));
  return isRecord(review) ? review : {};
}

function readExtras(doc: PDFDocument, bytes: Uint8Array): DocumentExtras {
  const { folder, id } = readReview(doc);
  const index = readEmbeddedIndex(doc);
  return compact({
    ...EMPTY_EXTRAS,
    ...readSettings(doc),
    info: readInfo(doc, bytes),
    review: typeof folder === 'string' && typeof id === 'string' ? { folder, id } : undefined,
    portfolio: readPortfolio(doc) ?? undefined,
    embeddedIndex:
      index?.kind === 'ours' && index.valid
        ? { created: index.created, pageIds: doc.getPageIndices().map(placeholderId), content: index.content }
        : undefined,
  });
}
