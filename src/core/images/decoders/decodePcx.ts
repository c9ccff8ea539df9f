import { t } from '../../i18n';
import { checkSize, emptyImage, type RasterImage, unreadable } from '../../pictures/rasterImage';

const FORMAT = 'PCX';
const HEADER = 128;
const MANUFACTURER = 10;
const [PALETTE, PALETTE_MARK, PALETTE_LENGTH] = [16, 12, 768];
/** From here on a byte is the length of a run. */
const RUN = 192;
/** Two bytes unfold to no more. */
const LONGEST_RUN = 63;

/** A ZSoft PCX file. What it lacks at its end is black. Fails with a sentence for the user. */
export function decodePcx(bytes: Uint8Array): RasterImage {
  if (bytes.length < HEADER || bytes[0] !== MANUFACTURER) throw unreadable(FORMAT, t('signature absente'));
  const byte = (at: number) => bytes[at] ?? 0;
  const word = (at: number) => byte(at) | (byte(at + 1) << 8);
  const [bits, planes, planeBytes] = [byte(3), byte(65), word(66)];
  const [width, height] = [word(8) - word(4) + 1, word(10) - word(6) + 1];
  checkSize(FORMAT, width, height);
  if (!(bits === 8 && (planes === 1 || planes === 3)) && !(bits === 1 && planes >= 1 && planes <= 4))
    throw unreadable(FORMAT, t('{bits} bits sur {planes} plan(s) non pris en charge', { bits, planes }));
  const rowBytes = planes * planeBytes;
  // The memory for it would be taken in vain.
  if (planeBytes * 8 < width * bits || rowBytes * height > (LONGEST_RUN / 2) * bytes.length)
    throw unreadable(FORMAT, t('données incomplètes'));

  const rows = unpackRuns(bytes.subarray(HEADER), rowBytes * height, byte(2) === 1);
  const colors = colorsOf(bytes, bits, planes);
  const image = emptyImage(width, height);
  const { pixels } = image;
  for (let y = 0, to = 0; y < height; y++) {
    const row = y * rowBytes;
    for (let x = 0; x < width; x++, to += 4) {
      pixels[to + 3] = 255;
      if (bits === 8 && planes === 3) {
        for (let part = 0; part < 3; part++) pixels[to + part] = rows[row + part * planeBytes + x] as number;
        continue;
      }
      let index = 0;
      if (bits === 8) index = rows[row + x] as number;
      else
        for (let plane = 0; plane < planes; plane++)
          index |= (((rows[row + plane * planeBytes + (x >> 3)] as number) >> (7 - (x & 7))) & 1) << plane;
      for (let part = 0; part < 3; part++) pixels[to + part] = colors[3 * index + part] as number;
    }
  }
  return image;
}

function unpackRuns(data: Uint8Array, length: number, isPacked: boolean) {
  const rows = new Uint8Array(length);
  if (!isPacked) {
    rows.set(data.subarray(0, length));
    return rows;
  }
  for (let at = 0, to = 0; to < length && at < data.length; ) {
    const value = data[at++] as number;
    if (value < RUN) {
      rows[to++] = value;
      continue;
    }
    rows.fill(data[at++] ?? 0, to, to + value - RUN);
    to += value - RUN;
  }
  return rows;
}

/** Red, green and blue for each index. */
function colorsOf(bytes: Uint8Array, bits: number, planes: number) {
  const palette = bytes.length - PALETTE_LENGTH;
  if (bits === 8 && bytes[palette - 1] === PALETTE_MARK) return bytes.subarray(palette);
  if (bits === 1 && planes > 1) return bytes.subarray(PALETTE, PALETTE + 48);
  return Uint8Array.from({ length: 768 }, (_, at) => Math.floor(at / 3) * (bits === 1 ? 255 : 1));
}
