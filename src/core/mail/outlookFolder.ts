import { decoderFor } from '../document/codePages';

export type Streams = ReadonlyMap<string, Uint8Array<ArrayBuffer>>;

export const PROPERTIES = '__properties_version1.0';
/** Before the properties of a message that is a file, of one in another message, and of an attachment. */
export const HEADER_SIZES = { message: 32, inner: 24, attachment: 8 };

const CODE_PAGE = 0x3ffd;
const INTERNET_CODE_PAGE = 0x3fde;

/** What an Outlook message says by the numbers of its properties ([MS-OXPROPS]); `path` ends with "/" unless it is empty. */
export function outlookFolder(streams: Streams, path: string, headerSize: number, usualCodePage = 0) {
  const fixed = new Map<number, DataView>();
  const list = streams.get(path + PROPERTIES) ?? new Uint8Array();
  for (let at = headerSize; at + 16 <= list.length; at += 16) {
    const entry = new DataView(list.buffer, list.byteOffset + at, 16);
    fixed.set(entry.getUint16(2, true), entry);
  }
  const stream = (id: number, type: string) =>
    streams.get(`${path}__substg1.0_${id.toString(16).toUpperCase().padStart(4, '0')}${type}`);
  const number = (id: number) => fixed.get(id)?.getUint32(8, true);
  const codePage = number(CODE_PAGE) || number(INTERNET_CODE_PAGE) || usualCodePage;
  const decoded = (bytes: Uint8Array | undefined, page: number) =>
    bytes && decoderFor(page).decode(bytes).replace(/\0+$/, '');

  return {
    codePage,
    internetCodePage: number(INTERNET_CODE_PAGE) || codePage,
    number,
    text: (id: number) => decoded(stream(id, '001F'), 1200) ?? decoded(stream(id, '001E'), codePage) ?? '',
    binary: (id: number) => stream(id, '0102'),
    /** In milliseconds since 1970, from units of 100 nanoseconds since 1601. */
    time(id: number) {
      const entry = fixed.get(id);
      if (entry?.getUint16(0, true) !== 64) return undefined;
      const time = Number(entry.getBigUint64(8, true) / 10_000n) - 11_644_473_600_000;
      return time > 0 ? time : undefined;
    },
  };
}

export type OutlookFolder = ReturnType<typeof outlookFolder>;
