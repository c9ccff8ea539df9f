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

/** How Word stores a picture that lies in a file of its own: the name of that follows the picture's header. */
const LINKED_PICTURES = [94, 98, 99, 102];
const PICTURE_HEADERS = [58, 68];

/** The list of a drawing's properties, and among them the name of its picture. */
const PROPERTIES = [0x0b, 0xf0] as const;
const PICTURE_NAME = 0x105;
const IS_LONG = 0x8000;

/** A root, a scheme, a drive or the way up. */
const OUTSIDE = /^[\s"']*(?:[\\/%]|\.\.|[a-z][a-z\d+.-]*:)/i;

const viewOf = ({ buffer, byteOffset, length }: Uint8Array) => new DataView(buffer, byteOffset, length);

/** Blanks the names of linked pictures, in a stream or a whole file. Answers whether there were any. */
export function cutPictures(bytes: Uint8Array): boolean {
  const view = viewOf(bytes);
  let isCut = false;
  function cut(name: Uint8Array) {
    if (!OUTSIDE.test(String.fromCharCode(...name.subarray(0, 100).filter(byte => byte)))) return;
    name.fill(0);
    isCut = true;
  }

  for (const size of PICTURE_HEADERS)
    for (const at of placesOf(bytes, size, 0)) {
      const begin = at - 4 + size + 1;
      if (begin > bytes.length || !LINKED_PICTURES.includes(view.getUint16(at + 2, true))) continue;
      cut(bytes.subarray(begin, begin + (bytes[begin - 1] as number)));
    }
  for (const at of placesOf(bytes, ...PROPERTIES)) {
    const count = at < 2 ? 0 : view.getUint16(at - 2, true) >> 4;
    const first = at + 6;
    let long = first + 6 * count;
    for (let property = first; property < first + 6 * count && long < bytes.length; property += 6) {
      const kind = view.getUint16(property, true);
      if (!(kind & IS_LONG)) continue;
      const end = long + view.getUint32(property + 2, true);
      if ((kind & 0x3fff) === PICTURE_NAME) cut(bytes.subarray(long, end));
      long = end;
    }
  }
  return isCut;
}

/** Where these two bytes follow each other, with two more behind them. */
function* placesOf(bytes: Uint8Array, first: number, second: number) {
  for (let at = bytes.indexOf(first, 4); at >= 0 && at + 4 <= bytes.length; at = bytes.indexOf(first, at + 1))
    if (bytes[at + 1] === second) yield at;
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
