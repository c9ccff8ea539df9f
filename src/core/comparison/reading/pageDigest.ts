// Tells which pages of two files are equal, without drawing or reading them.
import { sha256 } from '@noble/hashes/sha2.js';
import { isolateResources, pruneResources } from '../../content/resources';
import { shownBy } from '../../document/readLayers';
import type { Pause } from '../../pdf/file/readFile';
import { asBytes, dictAt, entryAt, flagAt, holderOf, itemsAt, nameAt } from '../../pdf/objects';
import { seenOf } from '../../pdf/pageAlone';
import { PDFArray, PDFDict, type PDFDocument, PDFNull, type PDFObject, PDFRef, PDFStream } from '../../pdf/pdflib';
import { byCodeUnits, latin1Bytes, toHex } from '../../pdf/strings';

/** Equal texts mean that the same is seen. Different ones may: the same can be written in many ways. */
export interface PageDigest {
  /** What the page draws itself, its boxes and its turn. */
  content: string;
  /** The fields of forms with their answers. */
  fields: string;
  /** All other annotations. */
  comments: string;
}

const OF_PAGE = ['Contents', 'CropBox', 'Group', 'MediaBox', 'Resources', 'Rotate', 'UserUnit'];
/** What an annotation belongs to, leads to and is called: another save may write that anew. */
const UNSEEN_OF_ANNOTATION = new Set(['/IRT', '/M', '/NM', '/P', '/Popup', '/StructParent']);

interface Described {
  text: string;
  refs: readonly PDFRef[];
}

/**
 * A digest for each page. It depends neither on the numbers of the objects nor on what else the file holds. The
 * document is not to be used for anything else: its pages lose the resources that they don't draw with.
 */
export async function pageDigests(doc: PDFDocument, pause: Pause = () => undefined): Promise<PageDigest[]> {
  const { context, catalog } = doc;
  // Many writers give all pages the same ones: what is added for one would change them all.
  doc.getPages().forEach(isolateResources);
  pruneResources(doc.getPages());
  const layerState = layerStates(catalog);
  const described = new Map<PDFRef, Described>();
  const reached = new Map<PDFRef, string>();

  async function describe(ref: PDFRef): Promise<Described> {
    const known = described.get(ref);
    if (known) return known;
    const object = seenOf(context.lookup(ref));
    const description = describeDirect(object);
    if (object instanceof PDFStream) description.text += await digest(object.getContents());
    description.text += layerState(ref, object);
    described.set(ref, description);
    return description;
  }

  /** Of an object with all that it leads to, numbered anew as it is met. */
  async function digestFrom(start: PDFRef) {
    const known = reached.get(start);
    if (known) return known;
    const numbers = new Map([[start, 0]]);
    const parts: string[] = [];
    // The loop also goes through what is added meanwhile.
    for (const ref of numbers.keys()) {
      const wait = pause();
      if (wait) await wait;
      const { text, refs } = await describe(ref);
      for (const next of refs) if (!numbers.has(next)) numbers.set(next, numbers.size);
      parts.push(text, refs.map(next => numbers.get(next)).join());
    }
    const found = await digest(latin1Bytes(JSON.stringify(parts)));
    reached.set(start, found);
    return found;
  }

  async function digestOf(values: readonly (PDFObject | undefined)[]) {
    const parts: string[] = [];
    for (const value of values) {
      const { text, refs } = describeDirect(value);
      parts.push(text);
      for (const ref of refs) parts.push(await digestFrom(ref));
    }
    return digest(latin1Bytes(JSON.stringify(parts)));
  }

  const form = dictAt(catalog, 'AcroForm');
  const digests: PageDigest[] = [];
  for (const { node } of doc.getPages()) {
    const annotations = itemsAt(node, 'Annots').flatMap(item => {
      const annotation = context.lookup(item);
      return annotation instanceof PDFDict && nameAt(annotation, 'Subtype') !== 'Popup' ? [annotation] : [];
    });
    const isField = (annotation: PDFDict) => nameAt(annotation, 'Subtype') === 'Widget';
    const fields = annotations.filter(isField);
    // Without looks of their own, they are drawn as the form says.
    const areDrawn = flagAt(form, 'NeedAppearances') || fields.some(field => !dictAt(field, 'AP'));
    digests.push({
      content: await digestOf(OF_PAGE.map(key => entryAt(holderOf(node, key), key))),
      fields: await digestOf([
        ...fields.map(withoutUnseen),
        ...(fields.length && areDrawn ? ['NeedAppearances', 'DA', 'DR'].map(key => entryAt(form, key)) : []),
      ]),
      comments: await digestOf(annotations.filter(annotation => !isField(annotation)).map(withoutUnseen)),
    });
  }
  return digests;
}

const withoutUnseen = (annotation: PDFDict) => {
  const seen = annotation.clone();
  for (const key of annotation.keys()) if (UNSEEN_OF_ANNOTATION.has(key.asString())) seen.delete(key);
  return seen;
};

const isNothing = (value: PDFObject) => value === PDFNull || (value instanceof PDFDict && !value.keys().length);

/** An object as a text, with what it refers to beside it. */
function describeDirect(object: PDFObject | undefined): Described {
  const refs: PDFRef[] = [];
  function tell(value: PDFObject | undefined): string {
    if (value instanceof PDFRef) {
      refs.push(value);
      return 'R';
    }
    if (value instanceof PDFArray) return `[${value.asArray().map(tell).join(' ')}]`;
    if (value instanceof PDFStream) return `stream${tell(value.dict)}`;
    if (value instanceof PDFDict) {
      const entries = value.entries().filter(([key, entry]) => key.asString() !== '/Length' && !isNothing(entry));
      // The order of keys means nothing.
      const sorted = entries.sort(([a], [b]) => byCodeUnits(a.asString(), b.asString()));
      return `<<${sorted.map(([key, entry]) => `${key.asString()} ${tell(entry)}`).join(' ')}>>`;
    }
    const bytes = asBytes(value);
    return bytes ? `(${toHex(bytes)})` : String(value);
  }
  const text = tell(object);
  return { text, refs };
}

/** Whether a layer is shown stands in the catalogue. */
function layerStates(catalog: PDFDict) {
  const configuration = dictAt(dictAt(catalog, 'OCProperties'), 'D');
  const isShown = shownBy(configuration);
  const byUse = !!entryAt(configuration, 'AS');
  return (ref: PDFRef, object: PDFObject | undefined) =>
    object instanceof PDFDict && nameAt(object, 'Type') === 'OCG' ? ` ${isShown(ref)} ${byUse}` : '';
}

/** Up to here, the answer of the browser's own function is longer on its way than this one takes. */
const SHORT_BYTES = 32 * 1024;

async function digest(data: Uint8Array) {
  if (data.length <= SHORT_BYTES) return toHex(sha256(data));
  return toHex(new Uint8Array(await crypto.subtle.digest('SHA-256', data as Uint8Array<ArrayBuffer>)));
}
