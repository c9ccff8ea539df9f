import { addResource, isolateResources } from '../content/resources';
import { boxPath, fillColor, formatName, place } from '../content/writeContent';
import { ensureDict, setEntries } from '../pdf/objects';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFContext, PDFPage } from '../pdf/pdflib';
import { contentStream, deflate } from '../pdf/streams/deflate';
import { embedPicture } from '../pictures/embedPicture';
import { registerImage } from '../pictures/imageStream';
import type { InkMask, MrcPage } from './mrcPage';

/** In place of all that the page has drawn. What lies on it stays. */
export async function drawMrcPage(page: PDFPage, drawn: MrcPage) {
  const { node, doc } = page;
  const { context } = doc;
  const box = visibleBox(page);
  const [x1, y1, x2, y2] = box;
  isolateResources(page);
  const resources = ensureDict(node, 'Resources');
  const content = ['q'];
  const { background } = drawn;
  if (background && !(background instanceof Uint8Array)) content.push(`${fillColor(background)} ${boxPath(box)} f`);

  content.push(place([x2 - x1, 0, 0, y2 - y1, x1, y1]));
  if (background instanceof Uint8Array) {
    const name = addResource(resources, 'XObject', await embedPicture(context, background), 'MrcBg');
    content.push(`${formatName(name)} Do`);
  }
  for (const ink of drawn.inks) {
    const name = addResource(resources, 'XObject', await embedMask(context, drawn, ink), 'MrcMask');
    content.push(`${fillColor(ink.color)} ${formatName(name)} Do`);
  }
  content.push('Q');
  const stream = context.register(await contentStream(context, content));
  setEntries(node, { Contents: [stream], Group: undefined, Thumb: undefined });
}

async function embedMask(context: PDFContext, page: MrcPage, { data, isFax }: InkMask) {
  const { width: Columns, height: Rows } = page;
  return registerImage(context, page, isFax ? data : await deflate(data), {
    ImageMask: true,
    BitsPerComponent: 1,
    // In fax data, black becomes 0, which is painted.
    ...(isFax
      ? { Filter: 'CCITTFaxDecode', DecodeParms: { K: -1, Columns, Rows } }
      : { Filter: 'FlateDecode', Decode: [1, 0] }),
  });
}
