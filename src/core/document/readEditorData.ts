import { compact } from '../../shared/compact';
import { isRecord, parseJson } from '../../shared/json';
import { claimsPdfUa, readAltTexts, type StructureKind, structureKind } from '../accessibility/readStructure';
import { readOwnLayer } from '../addedObjects/file/readOwnLayer';
import type { TakenLayer } from '../addedObjects/takenLayer';
import { readPortfolio } from '../attachments/readPortfolio';
import { type PageComments, readPageComments } from '../comments/file/readComments';
import { readSettings } from '../decorations/settingsInFile';
import { countFields, type FieldCounts } from '../forms/file/countFields';
import { conditionalGroups, editorGroups } from '../layers/readLayers';
import { type ReadLink, readNewLinks } from '../links/linkAnnotations';
import type { Pause } from '../pdf/file/readFile';
import { objectId, textAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';
import { readEmbeddedIndex } from '../search/storedIndex';
import { createBinaries } from './binaries';
import { type DocumentExtras, EMPTY_EXTRAS } from './extras';
import { placeholderId } from './pageRef';
import { readInfo } from './storedInfo';

/**
 * What can be read back of a file for editing. Maps go by page index, pages are named by `placeholderId`, and objects of
 * the file by `objectId`. `takeOver` decides how much of it enters the document.
 */
export interface EditorData extends FieldCounts {
  extras: DocumentExtras;
  comments: Map<number, PageComments>;
  /** The groups of what the editor has added to the pages. */
  layerIds: string[];
  /** All that can be edited again of it. */
  layers: Map<number, TakenLayer>;
  newLinks: Map<number, ReadLink[]>;
  linkAnnotationIds: string[];
  altTexts: Map<number, string[]>;
  structure: StructureKind;
  /** Nothing of these pages is in the maps or among the ids: they are to stay exactly as they are. */
  unreadPages: number[];
}

const nothingRead = (): EditorData => ({
  extras: EMPTY_EXTRAS,
  comments: new Map(),
  layerIds: [],
  layers: new Map(),
  newLinks: new Map(),
  linkAnnotationIds: [],
  altTexts: new Map(),
  structure: 'none',
  fieldCount: 0,
  fillableCount: 0,
  signatureFieldCount: 0,
  signatureCount: 0,
  unreadPages: [],
});

/**
 * Of a file that can't be opened, nothing: the rendering engine may still show it. `binaries` keeps the pictures and files
 * of its comments.
 */
export async function readEditorData(
  bytes: Uint8Array,
  password?: string,
  binaries = createBinaries(),
): Promise<EditorData> {
  const doc = await openPdf(bytes, password).catch(() => undefined);
  return doc ? editorDataOf(doc, bytes, binaries) : nothingRead();
}

export type CatalogueData = FieldCounts & Pick<EditorData, 'extras' | 'structure' | 'layerIds'>;

/** What is known without a look into the pages, which in a long document takes longer than to open it. */
export async function catalogueDataOf(doc: PDFDocument, bytes: Uint8Array, pause?: Pause): Promise<CatalogueData> {
  const structure = structureKind(doc);
  const layerIds = [...editorGroups(doc), ...conditionalGroups(doc)].map(objectId);
  return { ...(await countFields(doc, pause)), extras: readExtras(doc, bytes, structure), structure, layerIds };
}

/** All of it, for a file that is open already. */
export async function editorDataOf(
  doc: PDFDocument,
  bytes: Uint8Array,
  binaries = createBinaries(),
): Promise<EditorData> {
  const data: EditorData = { ...nothingRead(), ...(await catalogueDataOf(doc, bytes)), altTexts: readAltTexts(doc) };

  for (const [index, page] of doc.getPages().entries()) {
    try {
      const links = readNewLinks(page, placeholderId);
      const comments = readPageComments(page, binaries);
      const layer = await readOwnLayer(page, binaries);
      if (links.length) data.newLinks.set(index, links);
      if (comments.comments.length) data.comments.set(index, comments);
      if (layer) data.layers.set(index, layer);
      for (const { annotationId } of links) data.linkAnnotationIds.push(annotationId);
    } catch {
      data.unreadPages.push(index);
    }
  }
  return data;
}

function readExtras(doc: PDFDocument, bytes: Uint8Array, structure: StructureKind): DocumentExtras {
  const review = parseJson(textAt(doc.catalog, 'OPdfReview'));
  const { folder, id } = isRecord(review) ? review : {};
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
    tagging: structure === 'editor' || undefined,
    pdfua: claimsPdfUa(doc) || undefined,
  });
}
