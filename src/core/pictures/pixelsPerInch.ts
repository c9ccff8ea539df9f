import { bytesToNumber, standsAt } from '../pdf/strings';
import { pngChunks } from './pngChunks';

const INCH = { perCentimetre: 2.54, perMetre: 0.0254 };
const JFIF = { mark: 'JFIF\0', at: 6, unit: 13, across: 14, down: 16 };
const BMP_ACROSS = 38;
/** Other figures are placeholders. */
const [LEAST, MOST] = [40, 4800];

/** As a JPEG, PNG or BMP file tells it; nothing when it does not. */
export function pixelsPerInch(bytes: Uint8Array): number | undefined {
  const told = Math.round(toldBy(bytes));
  return told >= LEAST && told <= MOST ? told : undefined;
}

function toldBy(bytes: Uint8Array) {
  if (standsAt(bytes, JFIF.mark, JFIF.at)) {
    const across = bytesToNumber(bytes, JFIF.across, JFIF.down);
    return bytes[JFIF.unit] === 1 ? across : bytes[JFIF.unit] === 2 ? across * INCH.perCentimetre : 0;
  }
  if (standsAt(bytes, 'BM', 0)) {
    return bytesToNumber(bytes.slice(BMP_ACROSS, BMP_ACROSS + 4).reverse()) * INCH.perMetre;
  }
  if (!standsAt(bytes, '\x89PNG', 0)) return 0;
  const [size] = pngChunks(bytes).get('pHYs') ?? [];
  return size?.[8] === 1 ? bytesToNumber(size, 0, 4) * INCH.perMetre : 0;
}

/** Writes it into a JPEG file that the browser has made. */
export function setPixelsPerInch(jpeg: Uint8Array, dpi: number) {
  if (!standsAt(jpeg, JFIF.mark, JFIF.at)) return;
  const density = [dpi >> 8, dpi & 0xff];
  jpeg.set([1, ...density, ...density], JFIF.unit);
}
