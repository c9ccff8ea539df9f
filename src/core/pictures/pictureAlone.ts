import { addResource } from '../content/resources';
import { formatName, place } from '../content/writeContent';
import { ensureDict, setEntries } from '../pdf/objects';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';
import { embedPicture } from './embedPicture';

/** The content of a page that shows nothing but this picture of all that is seen of it. It loses what it drew before. */
export async function pictureAlone(page: PDFPage, picture: Uint8Array): Promise<Uint8Array> {
  const [x1, y1, x2, y2] = visibleBox(page);
  setEntries(page.node, { Resources: {}, Group: undefined });
  const image = await embedPicture(page.doc.context, picture);
  const name = addResource(ensureDict(page.node, 'Resources'), 'XObject', image);
  return latin1Bytes(`${place([x2 - x1, 0, 0, y2 - y1, x1, y1])} ${formatName(name)} Do`);
}
