import { latin1 } from '../pdf/strings';

export interface EpsParts {
  /** The whole file where nothing else is in it. */
  postscript: Uint8Array;
  /** A TIFF file that shows the drawing. */
  preview?: Uint8Array;
  /** Left, bottom, right and top in points. */
  box?: [number, number, number, number];
}

const SIGNATURE = 0xc5d0d3c6;
const HEADER_SIZE = 30;
const HEAD = 4096;
const BOX = /%%BoundingBox:\s*(-?[\d.]+)\s+(-?[\d.]+)\s+(-?[\d.]+)\s+(-?[\d.]+)/;

/** Of an EPS file, which may have been made for DOS. */
export function readEps(bytes: Uint8Array): EpsParts {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  if (bytes.length <= HEADER_SIZE || view.getUint32(0) !== SIGNATURE) return { postscript: bytes, ...boxOf(bytes) };

  const stretch = (place: number) => {
    const [start, length] = [view.getUint32(place, true), view.getUint32(place + 4, true)];
    return {
      part: bytes.subarray(start, start + length),
      isWhole: start > 0 && length > 0 && start + length <= bytes.length,
    };
  };
  const postscript = stretch(4).part;
  const preview = stretch(20);
  return { postscript, ...boxOf(postscript), ...(preview.isWhole && { preview: preview.part }) };
}

function boxOf(postscript: Uint8Array): Pick<EpsParts, 'box'> {
  const found = BOX.exec(latin1(postscript.subarray(0, HEAD)));
  return found ? { box: found.slice(1).map(Number) as [number, number, number, number] } : {};
}
