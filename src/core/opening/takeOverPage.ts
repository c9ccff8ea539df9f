import { compact, unlessEmpty } from '../../shared/compact';
import { hasDecorations, readOwnLayer } from '../addedObjects/file/readOwnLayer';
import { readInSteps } from '../comments/file/readComments';
import type { ReadComments } from '../comments/placeComments';
import { isDrawnAnew } from '../decorations/isDrawnAnew';
import type { Binaries } from '../document/binaries';
import type { DocumentExtras } from '../document/extras';
import type { PageRef } from '../document/pageRef';
import type { Pause } from '../pdf/file/readFile';
import type { PDFDocument } from '../pdf/pdflib';
import { withPauses } from '../pdf/steps';
import { readForeignRedactions } from '../redaction/readForeignRedactions';

interface OpenedFile {
  editable: PDFDocument | Promise<PDFDocument>;
  /** See `catalogueDataOf`. */
  editorLayerIds: readonly string[];
}

/**
 * What the document takes over of a page, beside what `takeOver` has given it: the comments, the marks that other programs
 * have left for redaction, and what the editor has added. Nothing for a page without any of these, or one that can't be
 * read: it stays as it is. `extras` are the document's.
 */
export async function takeOverPage(
  { sourceId, pageIndex }: Pick<PageRef, 'sourceId' | 'pageIndex'>,
  { editable, editorLayerIds }: OpenedFile,
  extras: Pick<DocumentExtras, 'decorationsFrom'>,
  binaries: Binaries,
  pause: Pause,
): Promise<ReadComments | undefined> {
  try {
    const page = (await editable).getPage(pageIndex);
    const { comments, taken } = await withPauses(readInSteps(page, binaries), pause);
    // The engine can hide only what is in a group that the file lists.
    const hasLayers = editorLayerIds.length > 0;
    const layer = hasLayers ? await readOwnLayer(page, binaries) : undefined;
    const takenLayer = layer && isDrawnAnew(layer, sourceId, extras) ? layer : undefined;
    const ownDecorations = hasLayers && !takenLayer && hasDecorations(page);
    const beside = compact({
      foreignRedactions: unlessEmpty(readForeignRedactions(page)),
      takenLayer,
      ownDecorations: ownDecorations || undefined,
    });
    // From now on the window draws the headers of the file that has brought the document's.
    const isDrawnHere = sourceId === extras.decorationsFrom;
    const hasSome = isDrawnHere || taken.length > 0 || Object.keys(beside).length > 0;
    return hasSome ? ({ annotations: comments, takenComments: taken, ...beside } as ReadComments) : undefined;
  } catch {
    return undefined;
  }
}
