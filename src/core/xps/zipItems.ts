import { inflateSync } from 'fflate';
import { t } from '../i18n';
import { latin1 } from '../pdf/strings';

/** Something in a ZIP file, which is unpacked when it is asked for. */
export interface ZipItem {
  name: string;
  /** Of its bytes when they are unpacked. */
  size: number;
  read(): Uint8Array;
}

const DIRECTORY_END = 'PK\x05\x06';
const DIRECTORY_END_SIZE = 22;
/** The comment after it is as long as 16 bits can tell. */
const LONGEST_END = DIRECTORY_END_SIZE + 0xffff;
/** Stands for a number that doesn't fit, and follows in 64 bits. */
const IN_64_BITS = 0xffffffff;
const [STORED, DEFLATED] = [0, 8];
/** Deflated data never unfolds to more. */
const LARGEST_RATIO = 1032;

const damaged = (cause?: unknown) => new Error(t('Ce fichier XPS est endommagé.'), { cause });

/** By the directory at its end: a file that was written in one go tells only there how long its items are. */
export function zipItems(file: Uint8Array): ZipItem[] {
  try {
    return readDirectory(file);
  } catch (cause) {
    throw damaged(cause);
  }
}

function readDirectory(file: Uint8Array) {
  const view = new DataView(file.buffer, file.byteOffset, file.length);
  const long = (at: number) => Number(view.getBigUint64(at, true));
  const end = lastEnd(file);
  let [count, at] = [view.getUint16(end + 10, true), view.getUint32(end + 16, true)];
  if (count === 0xffff || at === IN_64_BITS) {
    // The place of the larger end stands just before the small one.
    const largeEnd = long(end - 12);
    [count, at] = [long(largeEnd + 32), long(largeEnd + 48)];
  }

  const items: ZipItem[] = [];
  for (let index = 0; index < count; index++) {
    const [nameLength, extraLength] = [view.getUint16(at + 28, true), view.getUint16(at + 30, true)];
    const name = new TextDecoder().decode(file.subarray(at + 46, at + 46 + nameLength));
    const method = view.getUint16(at + 10, true);

    let extra = at + 46 + nameLength;
    const extraEnd = extra + extraLength;
    while (extra < extraEnd && view.getUint16(extra, true) !== 1) extra += 4 + view.getUint16(extra + 2, true);
    extra += 4;
    const number = (place: number) => {
      const short = view.getUint32(place, true);
      if (short !== IN_64_BITS) return short;
      extra += 8;
      return long(extra - 8);
    };
    const size = number(at + 24);
    const packedSize = number(at + 20);
    const header = number(at + 42);

    const read = () => {
      const start = header + 30 + view.getUint16(header + 26, true) + view.getUint16(header + 28, true);
      const packed = file.subarray(start, start + packedSize);
      if (method === STORED) return packed;
      if (method !== DEFLATED || size > LARGEST_RATIO * packed.length) throw damaged();
      return inflateSync(packed, { out: new Uint8Array(size) });
    };
    items.push({ name, size, read });
    at = extraEnd + view.getUint16(at + 32, true);
  }
  return items;
}

function lastEnd(file: Uint8Array) {
  const from = Math.max(0, file.length - LONGEST_END);
  const place = latin1(file.subarray(from)).lastIndexOf(DIRECTORY_END);
  if (place < 0) throw new Error('no directory');
  return from + place;
}
