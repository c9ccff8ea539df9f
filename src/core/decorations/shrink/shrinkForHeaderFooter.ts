import type { AddedObject } from '../../addedObjects/addedObject';
import { readOwnLayer } from '../../addedObjects/file/readOwnLayer';
import { writtenTexts } from '../../addedObjects/takenLayer';
import { loadFaces } from '../../addedObjects/textRuns';
import { createCommentStreams } from '../../comments/file/commentStreams';
import { createContentMover } from '../../content/moveContent';
import { type Binaries, createBinaries } from '../../document/binaries';
import { inflate, intersect } from '../../geometry/geometry';
import { annotations } from '../../pdf/annotations';
import { objectAt } from '../../pdf/objects';
import { pageRotation, rectOf, visibleBox } from '../../pdf/pageBoxes';
import type { PDFDict, PDFDocument, PDFPage } from '../../pdf/pdflib';
import { hasOwnLayer, makeLayerContent, stripLayer } from '../../redaction/ownLayer';
import { createFontsFor } from '../../systemFonts/fontsFor';
import { foreignLetters } from '../../systemFonts/foreignLetters';
import { letterFonts } from '../../systemFonts/systemFonts';
import type { HeaderFooterSettings } from '../headerFooter';
import { createLayerWriter } from '../layerWriter';
import { moveAnnotation } from './moveAnnotation';
import { bandReserve, shrinkMatrix } from './shrinkLayout';

/**
 * Makes the content of pages smaller where a header or a footer is to come, so that these have paper to themselves. Says
 * how many pages have become smaller.
 */
export async function shrinkForHeaderFooter(doc: PDFDocument, settings: HeaderFooterSettings): Promise<number> {
  const all = doc.getPages();
  const moveContent = createContentMover(doc.context);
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
    await moveContent(page, matrix, view);
    for (const { dict } of annotations(page)) {
      const rect = rectOf(objectAt(dict, 'Rect'));
      if (moved.has(dict) || (rect && !intersect(inflate(rect, 0.01), view))) continue;
      moved.add(dict);
      moveAnnotation(dict, matrix);
    }
  }
  return pages;
}

/**
 * The headers that the editor has once put there go: new ones are coming, with the watermarks of the document. Objects
 * keep their place on the page as content like any other.
 */
async function settleOwnLayer(page: PDFPage) {
  const binaries = createBinaries();
  const layer = await readOwnLayer(page, binaries).catch(() => undefined);
  if (!layer || (layer.objects.length > 0 && layer.drawn === undefined)) return makeLayerContent(page);
  stripLayer(page);
  if (layer.objects.length > 0) await writeObjects(page, layer.objects, binaries);
}

async function writeObjects(page: PDFPage, objects: readonly AddedObject[], binaries: Binaries) {
  const out = page.doc;
  for (const object of objects) if (object.kind === 'text') await loadFaces(object.style, object.spans);
  const fontsFor = await createFontsFor(out, await letterFonts(foreignLetters(writtenTexts([{ objects }]))));
  const pictures = binaries.bytesOf(objects.flatMap(object => (object.kind === 'image' ? object.binary : [])));
  const { picture: pictureOf } = createCommentStreams(out, new Map(), pictures);
  const { writePage } = createLayerWriter({ out, fontsFor, pictureOf, onLost: () => {} });
  await writePage(page, { objects, asContent: true });
  await out.flush();
}
