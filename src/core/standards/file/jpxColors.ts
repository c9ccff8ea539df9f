import { latin1 } from '../../pdf/strings';

/** What the boxes of a JPEG 2000 file say about its colours (ISO 15444-1, Annex I). */
export interface JpxColors {
  channels: number;
  /** Of each channel; 0 where it is not told. */
  depths: number[];
  descriptions: { method: number; isBest: boolean; space: number | undefined }[];
}

const HEADER = 8;
const MAX_DEPTH = 2;

/** Nothing for bare data without boxes. */
export function jpxColors(bytes: Uint8Array): JpxColors | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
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
        colors = { channels: view.getUint16(start + 8), depths: [bitsOf(view.getUint8(start + 10))], descriptions: [] };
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
