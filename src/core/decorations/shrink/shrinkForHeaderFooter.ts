import { hasOwnLayer, makeLayerContent, stripLayer } from '../../addedObjects/file/ownLayer';
import { readOwnLayer } from '../../addedObjects/file/readOwnLayer';
import { createSharedStreams } from '../../content/sharedStreams';
import { balancedContent } from '../../content/surplusRestores';
import { boxPath, formatExact } from '../../content/writeContent';
import { createBinaries } from '../../document/binaries';
import { inflate, intersect } from '../../document/geometry';
import { pageRotation, rectOf, visibleBox } from '../../pages/pageBoxes';
import { annotations } from '../../pdf/annotations';
import { itemsAt, objectAt, setEntry } from '../../pdf/objects';
import { openedEncryption, openPdf } from '../../pdf/openPdf';
import type { PDFDict, PDFPage } from '../../pdf/pdflib';
import { savePdf } from '../../pdf/savePdf';
import type { HeaderFooterSettings } from '../headerFooter';
import { moveAnnotation } from './moveAnnotation';
import { bandReserve, shrinkMatrix } from './shrinkLayout';

export interface ShrunkFile {
  /** Those that were given when there was nothing to do. */
  bytes: Uint8Array;
  /** How many pages have become smaller. */
  pages: number;
  /** The file is protected or can't be opened, and stays as it is. */
  locked?: true;
}

/** Makes the content of pages smaller where a header or a footer is to come, so that these have paper to themselves. */
export async function shrinkForHeaderFooter(bytes: Uint8Array, settings: HeaderFooterSettings): Promise<ShrunkFile> {
  const doc = await openPdf(bytes).catch(() => undefined);
  if (!doc || openedEncryption(doc)) return { bytes, pages: 0, locked: true };
  const all = doc.getPages();
  const streamOf = createSharedStreams(doc.context);
  // Some files have a page at several places, or an annotation on several pages.
  const shrunk = new Set<PDFDict>();
  const moved = new Set<PDFDict>();
  let pages = 0;
  for (const [index, page] of all.entries()) {
    const view = visibleBox(page);
    const matrix = shrinkMatrix(view, pageRotation(page), bandReserve(settings, index + 1, all.length));
    if (!matrix) continue;
    pages++;
    if (shrunk.has(page.node)) continue;
    shrunk.add(page.node);
    if (hasOwnLayer(page)) await settleOwnLayer(page);
    // Nothing that was cut off at the edges may come to light.
    const begin = `q ${matrix.map(formatExact).join(' ')} cm ${boxPath(view)} W n`;
    const { entries, open } = balancedContent(doc.context, itemsAt(page.node, 'Contents'));
    setEntry(page.node, 'Contents', [await streamOf(begin), ...entries, await streamOf('Q '.repeat(open + 1))]);
    for (const { dict } of annotations(page)) {
      const rect = rectOf(objectAt(dict, 'Rect'));
      if (moved.has(dict) || (rect && !intersect(inflate(rect, 0.01), view))) continue;
      moved.add(dict);
      moveAnnotation(dict, matrix);
    }
  }
  return pages ? { bytes: await savePdf(doc), pages } : { bytes, pages };
}

/**
 * The headers that the editor has once put there go: new ones are coming, with the watermarks of the document. Objects
 * keep their place on the page as content like any other.
 */
async function settleOwnLayer(page: PDFPage) {
  const layer = await readOwnLayer(page, createBinaries()).catch(() => undefined);
  if (layer?.objects.length === 0) stripLayer(page);
  else makeLayerContent(page);
}
