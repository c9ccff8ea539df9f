import { joinBytes } from '../../../shared/joinBytes';
import { latin1, latin1Bytes } from '../../pdf/strings';

/** What the boxes of a JPEG 2000 file say about its colours (ISO 15444-1, Annex I), or the head of data without any. */
export interface JpxColors {
  isBare: boolean;
  channels: number;
  /** Of each channel; 0 where it is not told. */
  depths: number[];
  descriptions: { method: number; isBest: boolean; space: number | undefined }[];
}

const HEADER = 8;
const MAX_DEPTH = 2;

/** With these markers bare data begin; sizes and channels follow (Annex A.5.1). */
const BARE = '\xff\x4f\xff\x51';
const SIZES = { height: 12, width: 8, left: 16, top: 20, channels: 40, first: 42 };
const BYTES_OF_CHANNEL = 3;

function bareColors(view: DataView): JpxColors | undefined {
  const channels = view.byteLength > SIZES.first ? view.getUint16(SIZES.channels) : 0;
  const end = SIZES.first + BYTES_OF_CHANNEL * channels;
  if (!channels || end > view.byteLength) return undefined;
  const depths = Array.from({ length: channels }, (_, channel) =>
    bitsOf(view.getUint8(SIZES.first + BYTES_OF_CHANNEL * channel)),
  );
  return { isBare: true, channels, depths, descriptions: [] };
}

export function jpxColors(bytes: Uint8Array): JpxColors | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  if (latin1(bytes.subarray(0, BARE.length)) === BARE) return bareColors(view);
  let colors: JpxColors | undefined;

  function readBoxes(from: number, to: number, depth: number) {
    for (let at = from; at + HEADER <= to; ) {
      const length = view.getUint32(at) || to - at;
      const [start, end] = [at + HEADER, at + length];
      // Longer ones hold pixels, which come last.
      if (length < HEADER || end > to) return;
      const type = latin1(bytes.subarray(at + 4, start));
      if (type === 'jp2h' && depth < MAX_DEPTH) readBoxes(start, end, depth + 1);
      else if (type === 'ihdr' && length >= HEADER + 11) {
        const depths = [bitsOf(view.getUint8(start + 10))];
        colors = { isBare: false, channels: view.getUint16(start + 8), depths, descriptions: [] };
      } else if (type === 'bpcc' && colors) colors.depths = Array.from(bytes.subarray(start, end), bitsOf);
      else if (type === 'colr' && length >= HEADER + 3) {
        const method = view.getUint8(start);
        const space = method === 1 && length >= HEADER + 7 ? view.getUint32(start + 3) : undefined;
        colors?.descriptions.push({ method, isBest: view.getUint8(start + 2) === 1, space });
      }
      at = end;
    }
  }
  readBoxes(0, bytes.length, 0);
  return colors;
}

/** The highest bit tells whether there are negative values; 255 that the channels differ. */
const bitsOf = (written: number) => (written === 255 ? 0 : (written & 127) + 1);

const box = (type: string, ...content: readonly Uint8Array[]) => {
  const data = joinBytes(content);
  return joinBytes([number(HEADER + data.length), latin1Bytes(type), data]);
};
const number = (value: number) => Uint8Array.of(value >>> 24, value >>> 16, value >>> 8, value);

/** How boxes name the usual colours, by the number of channels: grey, those of screens, and inks. */
const SPACES: Readonly<Record<number, number>> = { 1: 17, 3: 16, 4: 12 };

/** Bare data as a file that also tells its colours. */
export function withBoxes(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const channels = view.getUint16(SIZES.channels);
  const [width, height] = [
    view.getUint32(SIZES.width) - view.getUint32(SIZES.left),
    view.getUint32(SIZES.height) - view.getUint32(SIZES.top),
  ];
  const depth = view.getUint8(SIZES.first);
  // Only the extended format knows inks, and how exactly colours are told. It asks for more of a file.
  const isExtended = channels === 4;
  const brands = isExtended ? 'jpx \0\0\0\0jp2 jpx jpxb' : 'jp2 \0\0\0\0jp2 ';
  const size = Uint8Array.of(...number(height), ...number(width), channels >> 8, channels, depth, 7, 0, 0);
  return joinBytes([
    box('jP  ', latin1Bytes('\r\n\x87\n')),
    box('ftyp', latin1Bytes(brands)),
    box('jp2h', box('ihdr', size), box('colr', Uint8Array.of(1, 0, Number(isExtended)), number(SPACES[channels] ?? 0))),
    box('jp2c', bytes),
  ]);
}
