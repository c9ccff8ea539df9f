// Black and white samples as images in a PDF have them, without loss: rows of whole bytes, in which 0 is black.
import { joinBytes } from '../../../shared/joinBytes';
import { g4Encode } from '../../images/fax/encodeFax';
import { packBits } from '../../images/packing/packBits';

type Bytes = Uint8Array<ArrayBuffer>;

/** For /CCITTFaxDecode with /K -1. Nothing when it would take more bytes than `most`. */
export function encodeCcittG4(data: Uint8Array, width: number, height: number): Bytes;
export function encodeCcittG4(data: Uint8Array, width: number, height: number, most: number): Bytes | undefined;
export function encodeCcittG4(data: Uint8Array, width: number, height: number, most = Number.POSITIVE_INFINITY) {
  const rows = data.slice(0, Math.ceil(width / 8) * height);
  for (let at = 0; at < rows.length; at++) rows[at] = ~(rows[at] as number);
  return g4Encode(rows, width, most);
}

/** For /JBIG2Decode without /JBIG2Globals: one region, which is coded as a fax is. */
export function encodeJbig2(data: Uint8Array, width: number, height: number): Bytes;
export function encodeJbig2(data: Uint8Array, width: number, height: number, most: number): Bytes | undefined;
export function encodeJbig2(data: Uint8Array, width: number, height: number, most = Number.POSITIVE_INFINITY) {
  const region = encodeCcittG4(data, width, height, most);
  if (!region) return undefined;
  const page = [...uint32(width), ...uint32(height), ...uint32(0), ...uint32(0), 0, 0, 0];
  const place = [...uint32(width), ...uint32(height), ...uint32(0), ...uint32(0), 0];
  return joinBytes([
    segment(0, PAGE_INFORMATION, Uint8Array.from(page)),
    segment(1, LOSSLESS_REGION, joinBytes([Uint8Array.from([...place, CODED_AS_FAX]), region])),
    segment(2, END_OF_PAGE),
  ]);
}

// ITU-T T.88, 7.3 and 7.4.6.
const PAGE_INFORMATION = 48;
const LOSSLESS_REGION = 38;
const END_OF_PAGE = 49;
const CODED_AS_FAX = 1;

function segment(number: number, type: number, data = new Uint8Array()) {
  const onPageOne = [0, 1];
  return joinBytes([Uint8Array.from([...uint32(number), type, ...onPageOne, ...uint32(data.length)]), data]);
}

const uint32 = (value: number) => [value >>> 24, (value >>> 16) & 255, (value >>> 8) & 255, value & 255];

const END_OF_DATA = 128;

/** For /RunLengthDecode. */
export const encodeRunLength = (data: Uint8Array): Bytes => joinBytes([packBits(data), Uint8Array.of(END_OF_DATA)]);
