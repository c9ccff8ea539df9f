import { compact } from '../../../shared/compact';
import { isRecord } from '../../../shared/json';
import { OPEN_ARTIFACT } from '../../accessibility/tagging/marks';
import { isName } from '../../content/operands';
import { isLayerStream, pageContentStreams } from '../../content/pageContent';
import { parseContent } from '../../content/parseContent';
import type { Binaries, BinaryId } from '../../document/binaries';
import type { Fields } from '../../document/soundValues';
import { intersect } from '../../geometry/geometry';
import { inkBox } from '../../pageObjects/inkBox';
import { hasImageFile, imageFile } from '../../pdf/imageFile';
import { asDict, asRef, asStream, dictAt, entryAt, inheritedAt, nameAt, objectAt, objectId } from '../../pdf/objects';
import type { PDFPage, PDFRef, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1, latin1Bytes } from '../../pdf/strings';
import { checkPicture } from '../../pictures/checkPicture';
import { DRAWN_KEY, hasOwnLayer, isChangedByOthers, LAYER_DATA_KEY } from '../../redaction/ownLayer';
import type { AddedObject } from '../addedObject';
import { checkedObject } from '../checkObject';
import type { TakenLayer } from '../takenLayer';
import { PICTURE_KEY, readStoredObjects } from './storedObjects';

/** More would hold each page that shows them up. */
const MOST_OBJECTS = 10_000;
/** All that the layer's own content streams say, in bytes. */
const FEW_WORDS = 1000;

/**
 * What the editor has added to a page, when all of it can be read and written again. A layer of which a part is missing,
 * or that was made otherwise, stays what it is in the file.
 */
export async function readOwnLayer(page: PDFPage, binaries: Binaries): Promise<TakenLayer | undefined> {
  const { wrapping, forms, after } = drawnBy(page);
  const [form, ...others] = forms.filter(form => form && entryAt(form.dict, LAYER_DATA_KEY));
  const stored = form && readStoredObjects(form.dict);
  if (form && isChangedByOthers(form)) return undefined;
  const isComplete = /^q,Q+$/.test(wrapping) && others.length === 0 && forms.every(form => form && isLayerStream(form));
  if (!isComplete || !form || !stored || stored.length > MOST_OBJECTS) return undefined;
  const drawn = forms.some(isDecorated) ? (nameAt(form.dict, DRAWN_KEY) ?? '') : undefined;

  const pictures = new Map<BinaryId, string>();
  const images = dictAt(dictAt(form.dict, 'Resources'), 'XObject');
  function inForm({ [PICTURE_KEY]: name }: Fields) {
    const ref = typeof name === 'string' ? asRef(entryAt(images, name)) : undefined;
    const image = ref && asStream(page.doc.context.lookup(ref));
    if (!image || !hasImageFile(image)) return undefined;
    const id = binaries.keepStream(image, () => imageFile(image));
    pictures.set(id, objectId(ref as PDFRef));
    return id;
  }
  const inline = new Map<unknown, BinaryId>();
  for (const { base64 } of stored.filter(isRecord)) {
    const bytes = typeof base64 === 'string' && !inline.has(base64) ? await soundPicture(base64) : undefined;
    if (bytes) inline.set(base64, binaries.keep(bytes));
  }

  const objects = stored.flatMap(item => checkedObject(item, held => inline.get(held.base64) ?? inForm(held)) ?? []);
  const isWhole = objects.length === stored.length && new Set(objects.map(({ id }) => id)).size === objects.length;
  // Written again, they would come out on top of what hides them.
  if (!isWhole || isCovered(objects, after, page)) return undefined;
  return compact({ objects, pictures: [...pictures], drawn });
}

/** Whether another program has painted over one of the objects, to hide it or to mark it. Words beside them don't count. */
function isCovered(objects: readonly AddedObject[], after: readonly PDFStream[], page: PDFPage) {
  const resources = asDict(inheritedAt(page.node, 'Resources'));
  return after.some(stream => {
    const ink = inkBox(stream, resources);
    return ink && objects.some(object => intersect(object.rect, ink));
  });
}

/** Old copies hold their pictures themselves. */
async function soundPicture(base64: string) {
  try {
    const bytes = latin1Bytes(atob(base64));
    await checkPicture(bytes);
    return bytes;
  } catch {
    return undefined;
  }
}

/** Whether the layer of a page shows headers or watermarks. */
export const hasDecorations = (page: PDFPage) => hasOwnLayer(page) && drawnBy(page).forms.some(isDecorated);

/**
 * What the layer's own streams put around the content of the page, the forms that they draw, and the streams that another
 * program has put after them.
 */
function drawnBy(page: PDFPage) {
  const known = dictAt(asDict(inheritedAt(page.node, 'Resources')), 'XObject');
  const wrapping: string[] = [];
  const forms: (PDFStream | undefined)[] = [];
  const streams = pageContentStreams(page);
  for (const stream of streams.filter(isLayerStream)) {
    const ops = parseContent(readableBytes(stream, FEW_WORDS) ?? new Uint8Array());
    if (ops.every(({ op }) => op === 'q' || op === 'Q')) wrapping.push(ops.map(({ op }) => op).join(''));
    for (const { op, args } of ops) {
      if (op === 'Do' && isName(args[0])) forms.push(asStream(objectAt(known, args[0].v)));
    }
  }
  return { wrapping: wrapping.join(), forms, after: streams.slice(streams.findLastIndex(isLayerStream) + 1) };
}

/**
 * Whether a layer holds headers or watermarks. They are artifacts; one under the content, or not always seen, holds
 * nothing else.
 */
function isDecorated(form: PDFStream | undefined) {
  if (!form) return false;
  if (!entryAt(form.dict, LAYER_DATA_KEY) || entryAt(form.dict, DRAWN_KEY)) return true;
  const content = readableBytes(form);
  return !content || latin1(content).replaceAll(OPEN_ARTIFACT, '').includes('/Artifact');
}
