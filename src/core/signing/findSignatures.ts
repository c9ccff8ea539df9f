import { isVisible, levelOf, rectOf, signatureFieldsOf } from '../forms/signatureFields';
import { t } from '../i18n';
import { hexValue, isWhite } from '../pdf/file/byteClasses';
import { asDict, bytesAt, dictAt, dictsAt, nameAt, numbersAt, textAt } from '../pdf/objects';
import { openPdf, readObjects } from '../pdf/openPdf';
import { type PDFContext, PDFDict, type PDFDocument, PDFRef } from '../pdf/pdflib';
import { findWord, fromHex, latin1, sameBytes } from '../pdf/strings';
import type { CertificationLevel } from './request';

/** What a signer says of himself and of his signature. Nobody vouches for it but he. */
export interface Declaration {
  subFilter: string;
  reason: string;
  location: string;
  contactInfo: string;
  name: string;
  /** A PDF date. */
  date: string;
  /** What the author allows after his own signature. */
  certification: CertificationLevel | null;
}

export interface FoundSignature extends Declaration {
  /** As it is written. In a sound one: 0, the length before the signature, where it goes on, the length after it. */
  byteRange: readonly number[];
  /** The full name of its field; empty when no field has it. */
  field: string;
  /** From 1; null when it is not seen. */
  page: number | null;
  /** What the range leaves out is this signature itself, and not another one. */
  isOwnRange: boolean;
}

export interface SignaturesFound {
  signatures: FoundSignature[];
  /** The document as it is now; undefined when it can't be opened, or has no signature. */
  doc?: PDFDocument;
}

type Place = Omit<FoundSignature, keyof Declaration>;

/** A whole council may sign. Each is checked against the whole file, so a forged one with more would take hours. */
const MOST_SIGNATURES = 500;

const NOTHING_SAID: Declaration = {
  subFilter: '',
  reason: '',
  location: '',
  contactInfo: '',
  name: '',
  date: '',
  certification: null,
};

/**
 * The signatures of a document, in the order in which they were made: those of its fields, and those whose field was taken
 * away. What their signers declare is read as it was signed, since a later update may say something else in their name.
 */
export async function findSignatures(pdf: Uint8Array, password?: string): Promise<SignaturesFound> {
  const written = writtenRanges(pdf);
  // A field can't have a signature that stands nowhere.
  if (!written.length) return { signatures: [] };
  if (written.length > MOST_SIGNATURES) throw new Error(t('Ce document a trop de signatures pour être contrôlé.'));
  const doc = await openPdf(pdf, password).catch(() => undefined);
  const inForm = doc ? placesInForm(pdf, doc) : [];
  const alone = written
    .filter(range => holdsItsGap(pdf, range))
    .map(({ byteRange }) => ({ byteRange, field: '', page: null, isOwnRange: true }));
  const own = new Map<string, Place>();
  // Several fields may show one signature.
  for (const place of [...inForm, ...alone]) {
    const key = `${place.byteRange}`;
    if (place.isOwnRange && !own.has(key)) own.set(key, place);
  }

  const found: FoundSignature[] = [];
  for (const place of [...own.values(), ...inForm.filter(({ isOwnRange }) => !isOwnRange)]) {
    const end = signedEnd(place.byteRange);
    const signed =
      doc && isBlank(pdf, end) ? doc : await readObjects(pdf.subarray(0, end), password).catch(() => undefined);
    const dict = signed && place.isOwnRange ? dictionaryOf(pdf, signed.context, place.byteRange) : undefined;
    if (!givesRights(dict)) found.push({ ...place, ...(dict ? declarationOf(dict) : NOTHING_SAID) });
  }
  const signatures = found.sort((a, b) => signedEnd(a.byteRange) - signedEnd(b.byteRange));
  return { signatures, ...(doc && { doc }) };
}

/** The length of the signed revision, with the signature itself. */
export const signedEnd = ([, , start = 0, length = 0]: readonly number[]) => start + length;

/** Whether nothing but white space follows. */
export function isBlank(pdf: Uint8Array, from: number): boolean {
  let at = from;
  while (at < pdf.length && isWhite(pdf[at] as number)) at++;
  return at >= pdf.length;
}

/**
 * What a range leaves out: a signature, in hexadecimal digits. Undefined when something else is left out, which could be
 * exchanged unnoticed.
 */
export function leftOut(pdf: Uint8Array, [, open = 0, close = 0]: readonly number[]): Uint8Array | undefined {
  const isBetween = (start: number, end: number) => start < end && pdf[start - 1] === 0x3c && pdf[end] === 0x3e;
  // Some programs sign the brackets, too.
  const [start, end] = isBetween(open, close) ? [open, close] : [open + 1, close - 1];
  const digits = pdf.subarray(start, end);
  return isBetween(start, end) && digits.every(byte => hexValue(byte) >= 0 || isWhite(byte)) ? digits : undefined;
}

function placesInForm(pdf: Uint8Array, doc: PDFDocument): Place[] {
  return signatureFieldsOf(doc).flatMap(({ name, field, places: [{ widget, page }] }) => {
    const signature = dictAt(field.dict, 'V');
    const byteRange = numbersAt(signature, 'ByteRange')?.map(number => number ?? Number.NaN);
    if (!byteRange) return [];
    const contents = bytesAt(signature, 'Contents');
    const digits = leftOut(pdf, byteRange);
    // A signature without digits is refused for that.
    const isOwnRange = !digits || (!!contents && sameBytes(fromHex(latin1(digits)), contents));
    const isSeen = page !== null && isVisible(rectOf(widget.dict));
    return [{ byteRange, field: name, page: isSeen ? page + 1 : null, isOwnRange }];
  });
}

interface WrittenRange {
  /** Where it stands. */
  at: number;
  byteRange: readonly number[];
}

const KEY = '/ByteRange';
const FOUR_NUMBERS = /^\s*\[\s*(\d+)\s+(\d+)\s+(\d+)\s+(\d+)\s*\]/;
const ROOM_FOR_NUMBERS = 200;

function writtenRanges(pdf: Uint8Array): WrittenRange[] {
  const ranges: WrittenRange[] = [];
  for (let at = findWord(pdf, KEY); at >= 0; at = findWord(pdf, KEY, at + KEY.length)) {
    const start = at + KEY.length;
    const numbers = FOUR_NUMBERS.exec(latin1(pdf.subarray(start, start + ROOM_FOR_NUMBERS)))
      ?.slice(1)
      .map(Number);
    ranges.push({ at, byteRange: numbers ?? [] });
  }
  return ranges;
}

/** The signature left out of the range stands beside it. That of an attached document names other places. */
function holdsItsGap(pdf: Uint8Array, { at, byteRange }: WrittenRange): boolean {
  const [, open = 0, close = 0] = byteRange;
  if (byteRange.length !== 4 || !leftOut(pdf, byteRange) || signedEnd(byteRange) > pdf.length) return false;
  const between = at < open ? pdf.subarray(at, open) : pdf.subarray(close, at);
  return (at < open || at >= close) && findWord(between, 'endobj') < 0;
}

/** No number is longer, but the room of an earlier signature is thousands of zeros. */
const OBJECT_HEAD = /(\d{1,10})\s+(\d{1,5})\s+obj\b/g;
/** Entries before the signature itself. */
const ROOM_FOR_ENTRIES = 16_384;

const MAX_DEPTH = 3;

/** The dictionary around the gap of a signature: what it says is signed. */
function dictionaryOf(pdf: Uint8Array, objects: PDFContext, byteRange: readonly number[]): PDFDict | undefined {
  const gap = byteRange[1] ?? 0;
  const before = latin1(pdf.subarray(Math.max(0, gap - ROOM_FOR_ENTRIES), gap));
  const head = [...before.matchAll(OBJECT_HEAD)].at(-1);
  if (!head) return undefined;
  const object = asDict(objects.lookup(PDFRef.of(Number(head[1]), Number(head[2]))));
  return object && dictWith(object, `${byteRange}`);
}

/** Some programs write a signature into its field, or into the catalogue. */
function dictWith(dict: PDFDict, byteRange: string, depth = 0): PDFDict | undefined {
  if (`${numbersAt(dict, 'ByteRange')}` === byteRange) return dict;
  if (depth === MAX_DEPTH) return undefined;
  for (const value of dict.values()) {
    const found = value instanceof PDFDict && dictWith(value, byteRange, depth + 1);
    if (found) return found;
  }
  return undefined;
}

const declarationOf = (dict: PDFDict): Declaration => ({
  subFilter: nameAt(dict, 'SubFilter') ?? '',
  reason: textAt(dict, 'Reason') ?? '',
  location: textAt(dict, 'Location') ?? '',
  contactInfo: textAt(dict, 'ContactInfo') ?? '',
  name: textAt(dict, 'Name') ?? '',
  date: textAt(dict, 'M') ?? '',
  certification: methodsOf(dict).includes('DocMDP') ? levelOf(dict) : null,
});

const methodsOf = (dict?: PDFDict) => dictsAt(dict, 'Reference').map(reference => nameAt(reference, 'TransformMethod'));

/** The maker of a reader allows it more with this document: he hasn't signed it. */
const givesRights = (dict?: PDFDict) => methodsOf(dict).some(method => method === 'UR' || method === 'UR3');
