// Word, Excel and PowerPoint documents of before 2007. An office suite looks for the files that they link, whatever its
// settings say, and some of what it finds lies in the PDF then.

/** Fields of Word that bring in something from elsewhere: INCLUDE, DDE, IMPORT, LINK, DATABASE and their kin. */
const LOADING = new Set([22, 36, 45, 46, 55, 56, 67, 68, 78]);
/** QUOTE shows what the field showed last. */
const HARMLESS = 35;
/** The lists of fields in the text, notes, text boxes and so on, by their rank among the places that the header names. */
const FIELD_LISTS = [16, 17, 18, 19, 48, 57, 59];
const FIELD_BEGINS = 0x13;
const WORD_97 = 193;
const SHORTEST = 0x300;

/** How Word stores pictures that lie in files of their own. */
const LINKED_PICTURES = [94, 98, 99, 102];
const PICTURE_HEADERS = [58, 68];
/** Among the properties of a drawing. */
const PICTURE_NAME = 0x105;
const IS_LONG = 0x8000;

/** A root, a scheme, a drive or the way up. Packed data that happens to look like a picture's header has none after it. */
const OUTSIDE = /^[ "']*(?:[\\/%]|\.\.|[a-z][a-z\d+.-]*:)\P{Cc}{3}/iu;

const viewOf = ({ buffer, byteOffset, length }: Uint8Array) => new DataView(buffer, byteOffset, length);

/** What comes before a picture's header, in bytes. */
export const FIRST_PICTURE = 4;

/**
 * Blanks the names of linked pictures whose headers begin in this part of a stream or a whole file. Answers whether there
 * were any.
 */
export function cutPictures(bytes: Uint8Array, start: number, end: number): boolean {
  const view = viewOf(bytes);
  let isCut = false;
  for (let at = start; at < end && at + 4 <= bytes.length; at++) {
    const second = bytes[at + 1];
    // Whatever is sought has one of these, and some documents have a hundred megabytes.
    if (second !== 0 && second !== 0xf0) continue;
    const name = second ? drawingName(bytes, view, at) : linkedName(bytes, view, at);
    if (!name || !OUTSIDE.test(String.fromCharCode(...name.subarray(0, 100).filter(byte => byte)))) continue;
    name.fill(0);
    isCut = true;
  }
  return isCut;
}

/** Word stores the size of a picture's header, then how the picture is stored; the name of its file follows the header. */
function linkedName(bytes: Uint8Array, view: DataView, at: number) {
  const size = bytes[at] as number;
  if (!PICTURE_HEADERS.includes(size) || !LINKED_PICTURES.includes(view.getUint16(at + 2, true))) return undefined;
  const length = at - 4 + size;
  return bytes.subarray(length + 1, length + 1 + (bytes[length] ?? 0));
}

/** The properties of a drawing have six bytes each. Behind them follow the long ones, in the same order. */
function drawingName(bytes: Uint8Array, view: DataView, at: number) {
  const first = at + 6;
  if (bytes[at] !== 0x0b || first > bytes.length) return undefined;
  const end = first + view.getUint32(at + 2, true);
  let long = first + 6 * (view.getUint16(at - 2, true) >> 4);
  if (end > bytes.length || long > end) return undefined;
  for (let property = first, last = long; property < last; property += 6) {
    const kind = view.getUint16(property, true);
    if (!(kind & IS_LONG)) continue;
    const next = long + view.getUint32(property + 2, true);
    if (next > end) return undefined;
    if ((kind & 0x3fff) === PICTURE_NAME) return bytes.subarray(long, next);
    long = next;
  }
  return undefined;
}

/** Has the fields of a Word document load nothing. Answers whether one would have. */
export function cutFields(streams: ReadonlyMap<string, Uint8Array>): boolean {
  const text = streams.get('WordDocument');
  if (!text || text.length < SHORTEST) return false;
  const header = viewOf(text);
  // Older ones have everything in one stream.
  const isOld = header.getUint16(2, true) < WORD_97;
  const lists = isOld ? text : streams.get(header.getUint16(10, true) & 0x200 ? '1Table' : '0Table');
  let isCut = false;
  for (const rank of lists ? FIELD_LISTS : []) {
    const place = (isOld ? 0x58 : 0x9a) + 8 * rank;
    const [start, length] = [header.getUint32(place, true), header.getUint32(place + 4, true)];
    // A list has the place of each mark in the text, and that of its end; then two bytes for each mark.
    const marks = lists?.subarray(start + 4 * (Math.floor((length - 4) / 6) + 1), start + length) ?? [];
    for (let at = 0; at + 1 < marks.length; at += 2) {
      if (((marks[at] as number) & 0x1f) !== FIELD_BEGINS || !LOADING.has(marks[at + 1] as number)) continue;
      marks[at + 1] = HARMLESS;
      isCut = true;
    }
  }
  return isCut;
}
