import { refsFrom } from './cleanup';
import { cloneDirect } from './cloneDirect';
import { serialise } from './file/serialise';
import { borrowers, type LentObject } from './lentObjects';
import { asDict, dictOf, nameAt, setEntry } from './objects';
import { PDFContext, type PDFObject, PDFPageLeaf, PDFPageTree, type PDFRef, PDFStream } from './pdflib';

interface Lender {
  context: PDFContext;
  /** With all that they lead to; undefined for those that are not lent. */
  fonts: Map<PDFRef, readonly PDFRef[] | undefined>;
  written: Map<PDFRef, LentObject | undefined>;
}

const lenders = new WeakMap<PDFContext, Lender>();

/**
 * For one of many files that are made of another: fonts go there under the numbers that they have, and are copied only
 * when somebody asks for them. Most are written as they are.
 */
export function borrowingContext(source: PDFContext): PDFContext {
  const context = PDFContext.create();
  // All that is new gets higher numbers: by these, an object is known to be lent.
  const highestLent = source.largestObjectNumber;
  context.largestObjectNumber = highestLent;
  const lender = lenders.get(source) ?? { context: source, fonts: new Map(), written: new Map() };
  lenders.set(source, lender);
  const borrowed = new Set<PDFRef>();
  /** Undefined for what was deleted. */
  const own = new Map<PDFRef, PDFObject | undefined>();
  const isLent = (ref: PDFRef) => ref.objectNumber <= highestLent && !own.has(ref);

  function get(ref: PDFRef) {
    if (isLent(ref)) {
      const object = source.lookup(ref);
      own.set(ref, object && !isPage(object) ? cloneDirect(object, context) : undefined);
    }
    return own.get(ref);
  }
  const indirectObjects = {
    get,
    set: (ref: PDFRef, object: PDFObject) => void own.set(ref, object),
    delete(ref: PDFRef) {
      const existed = get(ref) !== undefined;
      own.set(ref, undefined);
      return existed;
    },
    entries() {
      for (const font of borrowed) for (const ref of lender.fonts.get(font) ?? []) get(ref);
      return [...own].filter(([, object]) => object);
    },
  };
  // A private member, of which the library uses only these methods: its version is pinned.
  Object.assign(context, { indirectObjects });
  borrowers.set(context, {
    borrow(ref) {
      const isFont = !!fontObjects(lender, ref);
      if (isFont) borrowed.add(ref);
      return isFont;
    },
    peek: ref => (isLent(ref) ? writtenOnce(lender, ref) : undefined),
  });
  return context;
}

/** Pages are never lent: each would bring all the others. */
const isPage = (object: PDFObject) => object instanceof PDFPageLeaf || object instanceof PDFPageTree;

/** Forms also list the encodings of their fonts: the file would have them twice. */
const LENT_TYPES = ['Font', 'FontDescriptor', 'Encoding'];
const FONT_TYPES = [undefined, 'CMap', ...LENT_TYPES];
const isPlain = (object: PDFObject | undefined) =>
  !!object && FONT_TYPES.includes(nameAt(dictOf(object), 'Type')) && nameAt(dictOf(object), 'Subtype') !== 'Type3';

/** Undefined for all else, and for fonts that are drawings or lead to anything unusual: stages may want to know of it. */
function fontObjects({ context, fonts }: Lender, ref: PDFRef) {
  const known = fonts.get(ref);
  if (known || fonts.has(ref) || !LENT_TYPES.includes(nameAt(asDict(context.lookup(ref)), 'Type') ?? '')) return known;
  const refs = [...refsFrom(context, [ref], object => !isPlain(object))];
  fonts.set(ref, refs.every(ref => isPlain(context.lookup(ref))) ? refs : undefined);
  return fonts.get(ref);
}

/** Stands for a reference: no object has it in its text. */
const HOLE = '\0';

function writtenOnce({ context, written }: Lender, ref: PDFRef): LentObject | undefined {
  const known = written.get(ref);
  if (known || written.has(ref)) return known;
  const object = context.lookup(ref);
  if (!object || isPage(object)) return void written.set(ref, undefined);
  const refs: PDFRef[] = [];
  const data = object instanceof PDFStream ? object.getContents() : undefined;
  const dict = dictOf(object)?.clone();
  if (dict && data) setEntry(dict, 'Length', data.length);
  const text = serialise(dict ?? object, ref => {
    refs.push(ref);
    return HOLE;
  });
  const found = { texts: text.split(HOLE), refs, ...(data && { data }) };
  written.set(ref, found);
  return found;
}
