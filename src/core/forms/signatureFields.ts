import { normalizeRect, type Rect } from '../geometry/geometry';
import {
  asDict,
  asRef,
  dictAt,
  dictsAt,
  entryAt,
  itemsAt,
  nameAt,
  numberAt,
  numbersAt,
  objectAt,
  textAt,
} from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFRef } from '../pdf/pdflib';
import type { CertificationLevel } from '../signing/request';
import { isGroup } from './file/fieldTree';

/** A part of the document, and the object that must be written when it has changed: itself, or the one that holds it. */
export interface Part {
  dict: PDFDict;
  holder: PDFRef;
}

export interface SignatureField {
  name: string;
  field: Part;
  places: readonly [SeenAt, ...SeenAt[]];
  signed: boolean;
}

/** Where a field is seen. */
interface SeenAt {
  /** Often the field itself. */
  widget: Part;
  /** From 0; null when no page has it. */
  page: number | null;
}

/** An opened document, or only what it is read from. */
export type Source = Pick<PDFDocument, 'context' | 'catalog'>;

export const catalogOf = ({ context, catalog }: Source): Part => ({
  dict: catalog,
  holder: context.trailerInfo.Root as PDFRef,
});

/** What stands under a key: an object of its own, or a part of the one that has the key. */
export function partAt({ dict, holder }: Part, key: string): Part | undefined {
  const found = dictAt(dict, key);
  return found && { dict: found, holder: asRef(entryAt(dict, key)) ?? holder };
}

/** The dictionaries of a list, each with what holds it. */
export function partsAt({ dict, holder }: Part, key: string): Part[] {
  const ofList = asRef(entryAt(dict, key)) ?? holder;
  return itemsAt(dict, key).flatMap((item: PDFObject) => {
    const found = asDict(dict.context.lookup(item));
    return found ? [{ dict: found, holder: asRef(item) ?? ofList }] : [];
  });
}

export interface NamedField {
  name: string;
  type: string | undefined;
  part: Part;
}

/** All fields that have a value of their own, in the order of the form. */
export function formFields(doc: Source): NamedField[] {
  const form = partAt(catalogOf(doc), 'AcroForm');
  const fields: NamedField[] = [];
  const seen = new Set<PDFDict>();
  /** The next one last: forms have up to a hundred thousand fields. */
  const waiting: NamedField[] = [];
  const add = (parts: readonly Part[], name: string, type: string | undefined) => {
    for (const part of parts.toReversed()) waiting.push({ name, type, part });
  };
  if (form) add(partsAt(form, 'Fields'), '', undefined);
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { part, name: above, type: inherited } = next;
    if (seen.has(part.dict)) continue;
    seen.add(part.dict);
    const name = [above, textAt(part.dict, 'T')].filter(Boolean).join('.');
    const type = nameAt(part.dict, 'FT') ?? inherited;
    if (isGroup(part.dict)) add(partsAt(part, 'Kids'), name, type);
    else fields.push({ name, type, part });
  }
  return fields;
}

export function signatureFieldsOf(doc: PDFDocument, fields = formFields(doc)): SignatureField[] {
  const signatures = fields.filter(({ type }) => type === 'Sig');
  if (!signatures.length) return [];
  const pages = doc.getPages();
  const pageOf = new Map<PDFObject, number>(pages.map(({ ref }, index) => [ref, index]));
  let listed: Map<PDFDict, number> | undefined;
  /** Not every widget names its page, and some name a wrong one. */
  function pageWith(widget: PDFDict) {
    const named = pageOf.get(entryAt(widget, 'P') as PDFObject);
    if (named !== undefined && dictsAt(pages[named]?.node, 'Annots').includes(widget)) return named;
    listed ??= new Map(pages.flatMap(({ node }, index) => dictsAt(node, 'Annots').map(dict => [dict, index] as const)));
    return listed.get(widget) ?? named ?? null;
  }
  const seenAt = (widget: Part): SeenAt => ({ widget, page: pageWith(widget.dict) });
  return signatures.map(({ name, part }) => {
    const [first = part, ...others] = partsAt(part, 'Kids');
    return {
      name: name || 'Signature',
      field: part,
      places: [seenAt(first), ...others.map(seenAt)],
      signed: !!objectAt(part.dict, 'V'),
    };
  });
}

/** Null when it is none. */
export function rectOf(widget: PDFDict): Rect | null {
  const numbers = numbersAt(widget, 'Rect') ?? [];
  const [x1, y1, x2, y2] = numbers;
  if (numbers.length !== 4 || !numbers.every(Number.isFinite)) return null;
  return normalizeRect(x1 as number, y1 as number, x2 as number, y2 as number);
}

/** A field that can show something. */
export function isVisible(rect: Rect | null): rect is Rect {
  return !!rect && rect[2] - rect[0] > 1 && rect[3] - rect[1] > 1;
}

/** What the author's own signature allows; null when he has not certified the document. */
export function certificationLevel({ catalog }: PDFDocument): CertificationLevel | null {
  const signature = dictAt(dictAt(catalog, 'Perms'), 'DocMDP');
  return signature ? levelOf(signature) : null;
}

/** What a signature that certifies allows. */
export function levelOf(signature: PDFDict): CertificationLevel {
  const levels = dictsAt(signature, 'Reference').map(reference => numberAt(dictAt(reference, 'TransformParams'), 'P'));
  const level = levels.find(Boolean);
  return level === 1 || level === 3 ? level : 2;
}
