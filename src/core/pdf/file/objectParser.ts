import { pdfName } from '../objects';
import {
  PDFArray,
  PDFBool,
  PDFCatalog,
  type PDFContext,
  PDFDict,
  PDFHexString,
  PDFName,
  PDFNull,
  PDFNumber,
  type PDFObject,
  PDFPageLeaf,
  PDFPageTree,
  PDFRawStream,
  PDFRef,
} from '../pdflib';
import { findWord, latin1, standsAt } from '../strings';
import { byteString } from '../textString';
import { isRegular, isWhite } from './byteClasses';
import { Scanner } from './scanner';

const [LF, CR, BLANK, SLASH, OPEN_STRING, OPEN_ARRAY, CLOSE_ARRAY, LESS, GREATER, LETTER_R, LETTER_E, LETTER_F] =
  Array.from('\n\r /([]<>Ref', character => character.charCodeAt(0));

/** Far more than any writer nests, far less than the stack holds. */
const MAX_DEPTH = 200;
/** Of "12 0 obj", with more white space than any writer leaves. */
const LONGEST_HEADER = 30;
const AFTER_OBJECTS = ['xref', 'trailer', 'startxref'];
/** The largest real of ISO 32000-1, Annex C. */
const MAX_NUMBER = 3.4e38;

/** The library knows these by their class. */
const KINDS = new Map<PDFObject | undefined, Pick<typeof PDFDict, 'fromMapWithContext'>>([
  [pdfName('Catalog'), PDFCatalog],
  [pdfName('Pages'), PDFPageTree],
  [pdfName('Page'), PDFPageLeaf],
]);

const ambiguous = new WeakSet<PDFObject>();

/**
 * A dictionary or an array that readers understand in more than one way. It has two values for a key, of which some take
 * the first and others the last, or strays, or no end of its own; or the length of its stream is wrong.
 */
export const isAmbiguous = (object: PDFObject) => ambiguous.has(object);

/** Numbers never change, and many come again. The library makes a text of each. */
const numbers = new Map<number, PDFNumber>();
const MAX_KNOWN_NUMBERS = 50_000;

function numberOf(value: number): PDFNumber {
  const known = numbers.get(value);
  if (known) return known;
  const number = PDFNumber.of(value);
  if (numbers.size < MAX_KNOWN_NUMBERS) numbers.set(value, number);
  return number;
}

/** The library finds a reference by a text that it makes each time. */
const refs: PDFRef[] = [];
const MAX_KNOWN_REFS = 1_000_000;

function refOf(number: number, generation: number): PDFRef {
  if (generation !== 0 || number >= MAX_KNOWN_REFS) return PDFRef.of(number, generation);
  const ref = refs[number] ?? PDFRef.of(number);
  refs[number] = ref;
  return ref;
}

/**
 * Reads the objects of a file into those of the object library. It never fails: what can't be placed is passed over, as
 * other readers do, so that one stray word doesn't cost the whole object.
 */
export class ObjectParser extends Scanner {
  /** Where the first object that begins or ends after a place does so. Kept, so that no file is searched twice. */
  private boundary = -1;
  private boundaryAfter = 0;

  constructor(
    bytes: Uint8Array,
    private readonly context: PDFContext,
  ) {
    super(bytes);
  }

  /** Passes the word if it comes next. */
  accept(word: string): boolean {
    this.nextByte();
    if (!standsAt(this.data, word, this.at)) return false;
    this.at += word.length;
    return true;
  }

  /** The digits that come next; NaN when there are none. */
  integer(): number {
    let value = Number.NaN;
    for (let digit = this.nextByte() - 0x30; digit >= 0 && digit <= 9; digit = this.peek() - 0x30) {
      value = (value || 0) * 10 + digit;
      this.at++;
    }
    return value;
  }

  /** The "12 0 obj" at an offset. */
  headerAt(offset: number): PDFRef | undefined {
    this.at = offset;
    const [number, generation] = [this.integer(), this.integer()];
    return generation >= 0 && this.accept('obj') ? refOf(number, generation) : undefined;
  }

  /**
   * What follows a header. A stream's data is a view of the file; `lengthOf` reads its /Length. `next` is where the next
   * object begins, if that is known. One that isn't closed ends before it, or it would swallow all that follows.
   */
  body(lengthOf: (dict: PDFDict) => number | undefined, next?: number): PDFObject {
    const start = this.at;
    let object = this.valueUpTo(next ?? this.latestEnd(start));
    if (next !== undefined && this.at >= next) {
      this.at = start;
      object = this.valueUpTo(Math.min(next, this.latestEnd(start)));
    }
    if (!(object instanceof PDFDict) || !this.accept('stream')) return object;

    let blanks = 0;
    while (this.peek(blanks) === BLANK) blanks++;
    if (this.peek(blanks) === CR) this.at += blanks + (this.peek(blanks + 1) === LF ? 2 : 1);
    else if (this.peek(blanks) === LF) this.at += blanks + 1;
    const dataStart = this.at;
    const length = lengthOf(object);
    const data = this.data.subarray(dataStart, this.streamEnd(dataStart, length, next));
    // The numbers of a document are fractions to the script engine. If `at` were one once, all parsers would be slow.
    this.at = dataStart + data.length;
    if (this.at - dataStart !== length) ambiguous.add(object);
    // The file is cut off here. Half a font would show nothing, where readers put another one in the place of none. But
    // the dictionary may be the trailer that a search needs.
    if (this.at === this.data.length) return next === undefined ? object : PDFNull;
    object.set(PDFName.Length, PDFNumber.of(this.at - dataStart));
    return PDFRawStream.of(object, data);
  }

  private streamEnd(start: number, length = -1, objectEnd = this.data.length): number {
    const { data } = this;
    let after = start + length;
    while (isWhite(data[after] ?? -1)) after++;
    if (length >= 0 && after < objectEnd && standsAt(data, 'endstream', after)) return start + length;

    // The stream's /Length is wrong: it ends at the keyword, else with the object.
    const latest = Math.min(objectEnd, this.latestEnd(start));
    const keyword = findWord(data.subarray(start, latest), 'endstream');
    if (keyword < 0 && latest === data.length) return latest;
    let end = keyword < 0 ? latest : start + keyword;
    if (data[end - 1] === LF) end--;
    if (data[end - 1] === CR) end--;
    return Math.max(start, end);
  }

  /** The next "endobj", or the next object's "12 0 obj". */
  private latestEnd(start: number): number {
    const { data } = this;
    if (start < this.boundaryAfter || start > this.boundary) {
      const lengthBefore = (word: number) => (this.isEnd(word - 3) ? 3 : this.headerBefore(word, start));
      let word = findWord(data, 'obj', start);
      while (word >= 0 && lengthBefore(word) === 0) word = findWord(data, 'obj', word + 1);
      this.boundary = word < 0 ? data.length : Math.max(start, word - lengthBefore(word));
      this.boundaryAfter = start;
    }
    return this.boundary;
  }

  /** An "endobj" before something that can follow an object: texts and streams may hold the word too. */
  private isEnd(word: number): boolean {
    if (!standsAt(this.data, 'endobj', word)) return false;
    const { at } = this;
    this.at = word + 'endobj'.length;
    const isLast = this.nextByte() < 0;
    const next = this.at;
    const isFollowed = AFTER_OBJECTS.some(word => standsAt(this.data, word, next)) || this.headerAt(next) !== undefined;
    this.at = at;
    return isLast || isFollowed;
  }

  /** The length of the "12 0 " before an "obj". */
  private headerBefore(word: number, start: number): number {
    const before = this.data.subarray(Math.max(start, word - LONGEST_HEADER), Math.max(start, word));
    return /\d+\s+\d+\s*$/.exec(latin1(before))?.[0].length ?? 0;
  }

  private valueUpTo(end: number): PDFObject {
    const { data } = this;
    this.data = data.subarray(0, end);
    const object = this.value();
    this.data = data;
    return object;
  }

  value(depth = 0): PDFObject {
    const byte = this.nextByte();
    if (byte === SLASH) return pdfName(this.name());
    if (byte === OPEN_STRING) return byteString(this.literalString());
    if (byte === LESS && this.peek(1) !== LESS) return this.unicodeText() ?? byteString(this.hexString());
    if (byte === LESS && depth < MAX_DEPTH) return this.dict(depth + 1);
    if (byte === OPEN_ARRAY && depth < MAX_DEPTH) return this.array(depth + 1);
    if (this.endsObject()) return PDFNull;
    if (isRegular(byte)) return this.numberOrWord();
    this.at++;
    return PDFNull;
  }

  /** Most texts in hexadecimal form are Unicode. No text that begins so is ASCII: `byteString` would write it the same way. */
  private unicodeText(): PDFHexString | undefined {
    if ((this.peek(1) | 0x20) !== LETTER_E && (this.peek(1) | 0x20) !== LETTER_F) return undefined;
    const end = this.data.indexOf(GREATER as number, this.at);
    const digits = latin1(this.data.subarray(this.at + 1, end));
    if (end < 0 || digits.length % 2 || !/^[\da-f]+$/.test(digits)) return undefined;
    this.at = end + 1;
    return PDFHexString.of(digits);
  }

  /** The closing brackets may be missing. */
  private endsObject(): boolean {
    const { data, at } = this;
    return at >= data.length || standsAt(data, 'endobj', at) || standsAt(data, 'stream', at);
  }

  private array(depth: number): PDFArray {
    const array = PDFArray.withContext(this.context);
    this.at++;
    for (let byte = this.nextByte(); byte !== CLOSE_ARRAY; byte = this.nextByte()) {
      if (this.endsObject() || (byte === GREATER && this.peek(1) === GREATER)) {
        ambiguous.add(array);
        return array;
      }
      array.push(this.value(depth));
    }
    this.at++;
    return array;
  }

  private dict(depth: number): PDFDict {
    const entries = new Map<PDFName, PDFObject>();
    let isAmbiguous = false;
    this.at += 2;
    while (!this.accept('>>')) {
      const isKey = this.peek() === SLASH;
      isAmbiguous ||= !isKey;
      if (this.endsObject()) break;
      if (!isKey) {
        this.passToken();
        continue;
      }
      const key = pdfName(this.name());
      if (this.nextByte() === GREATER) continue;
      const value = this.value(depth);
      isAmbiguous ||= entries.has(key) && String(entries.get(key)) !== String(value);
      if (value !== PDFNull) entries.set(key, value);
    }
    const dict = (KINDS.get(entries.get(PDFName.Type)) ?? PDFDict).fromMapWithContext(entries, this.context);
    if (isAmbiguous) ambiguous.add(dict);
    return dict;
  }

  /** What stands where a key should. A stray bracket must not take the entries after it along. */
  private passToken() {
    const byte = this.peek();
    if (byte === OPEN_STRING) this.literalString();
    else if (byte === LESS && this.peek(1) !== LESS) this.hexString();
    else if (isRegular(byte)) this.word();
    else this.at += byte === LESS ? 2 : 1;
  }

  private numberOrWord(): PDFObject {
    const start = this.at;
    let number = this.number();
    if (Number.isNaN(number)) {
      const word = this.word();
      if (word === 'true' || word === 'false') return word === 'true' ? PDFBool.True : PDFBool.False;
      // "--5", "0.0-12" and "12endobj" are found in files.
      const [lead, signs = '', digits] = /^([-+]*)(\d+\.?\d*|\.\d+)[-.\d]*/.exec(word) ?? [];
      if (!lead) return PDFNull;
      this.at = start + lead.length;
      number = Number(digits) * (signs.includes('-') ? -1 : 1);
    }
    if (!Number.isInteger(number) || number < 0 || number > 2 ** 31) {
      return numberOf(Math.max(-MAX_NUMBER, Math.min(number, MAX_NUMBER)));
    }

    const end = this.at;
    this.nextByte();
    const generation = this.number();
    if (generation >= 0 && Number.isInteger(generation) && this.nextByte() === LETTER_R) {
      this.at++;
      return refOf(number, generation);
    }
    this.at = end;
    return numberOf(number);
  }
}
