import { addResource, isolateResources } from '../content/resources';
import { formatName, place } from '../content/writeContent';
import { ensureDict, itemsAt, setEntry } from '../pdf/objects';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFPage, PDFRef } from '../pdf/pdflib';
import { contentStream } from '../pdf/streams/deflate';
import { embedPicture } from './embedPicture';

/** The picture, as a file or as an image of the document, fills what is seen of the page, under all that the page draws. */
export async function layPictureUnder(page: PDFPage, picture: Uint8Array | PDFRef) {
  const { node, doc } = page;
  const [x1, y1, x2, y2] = visibleBox(page);
  isolateResources(page);
  const image = picture instanceof Uint8Array ? await embedPicture(doc.context, picture) : picture;
  const name = formatName(addResource(ensureDict(node, 'Resources'), 'XObject', image));
  const content = ['q', place([x2 - x1, 0, 0, y2 - y1, x1, y1]), `${name} Do`, 'Q'];
  const stream = doc.context.register(await contentStream(doc.context, content));
  setEntry(node, 'Contents', [stream, ...itemsAt(node, 'Contents')]);
}
