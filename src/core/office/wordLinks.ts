// Word documents of before 2007 (MS-DOC). An office suite looks for the files that they link, whatever its settings say.

/** Fields that bring in something from elsewhere: INCLUDE, DDE, IMPORT, LINK, DATABASE and their kin. */
const LOADING = new Set([22, 36, 45, 46, 55, 56, 67, 68, 78]);
/** QUOTE shows what the field showed last. */
const HARMLESS = 35;
/** The lists of fields in the text, notes, text boxes and so on, by their rank among the places that the header names. */
const FIELD_LISTS = [16, 17, 18, 19, 48, 57, 59];
const FIELD_BEGINS = 0x13;
const WORD_97 = 193;
const SHORTEST = 0x300;

/** How a picture is stored that lies in a file of its own: the name of that follows the picture's header. */
const LINKED_PICTURES = new Set([94, 98, 99, 102]);
const PICTURE_HEADERS = new Set([58, 68]);
/** A root, a scheme, a drive or the way up. */
const OUTSIDE = /^[\s"']*(?:[\\/%]|\.\.|[a-z][a-z\d+.-]*:)/i;

/** Cuts the links in the streams themselves, and answers whether there were any. */
export function cutWordLinks(streams: ReadonlyMap<string, Uint8Array>): boolean {
  const text = streams.get('WordDocument');
  if (!text || text.length < SHORTEST) return false;
  const header = viewOf(text);
  // Older ones have everything in one stream.
  const isOld = header.getUint16(2, true) < WORD_97;
  const lists = isOld ? text : streams.get(header.getUint16(10, true) & 0x200 ? '1Table' : '0Table');
  const pictures = isOld ? text : streams.get('Data');
  const places = FIELD_LISTS.map(rank => (isOld ? 0x58 : 0x9a) + 8 * rank);
  const fields = places.map(
    at => lists && cutFields(lists, header.getUint32(at, true), header.getUint32(at + 4, true)),
  );
  return [...fields, pictures && cutPictures(pictures)].some(Boolean);
}

const viewOf = ({ buffer, byteOffset, length }: Uint8Array) => new DataView(buffer, byteOffset, length);

/** A list has the place of each mark in the text, and that of its end; then two bytes for each mark. */
function cutFields(lists: Uint8Array, start: number, length: number) {
  const count = Math.floor((length - 4) / 6);
  let isCut = false;
  for (let at = start + 4 * (count + 1); at + 1 < Math.min(start + length, lists.length); at += 2) {
    if (((lists[at] as number) & 0x1f) !== FIELD_BEGINS || !LOADING.has(lists[at + 1] as number)) continue;
    lists[at + 1] = HARMLESS;
    isCut = true;
  }
  return isCut;
}

function cutPictures(pictures: Uint8Array) {
  const view = viewOf(pictures);
  let isCut = false;
  for (let at = 4; at + 4 <= pictures.length; at++) {
    const size = view.getUint16(at, true);
    if (!PICTURE_HEADERS.has(size) || !LINKED_PICTURES.has(view.getUint16(at + 2, true))) continue;
    const begin = at - 4 + size + 1;
    const name = pictures.subarray(begin, begin + (pictures[begin - 1] ?? 0));
    if (!OUTSIDE.test(String.fromCharCode(...name))) continue;
    name.fill(0x20);
    isCut = true;
  }
  return isCut;
}
