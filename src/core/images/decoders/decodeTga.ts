import { t } from '../../i18n';
import { checkSize, emptyImage, type RasterImage, unreadable } from '../../pictures/rasterImage';

const FORMAT = 'TGA';
const HEADER = 18;
const [MAPPED, TRUE_COLOR, GRAY, PACKED] = [1, 2, 3, 8];
const [FROM_RIGHT, FROM_TOP, ALPHA_BITS] = [16, 32, 15];
const LONGEST_PACKET = 128;

/** A Truevision TGA file. Fails with a sentence for the user. */
export function decodeTga(bytes: Uint8Array): RasterImage {
  if (bytes.length < HEADER) throw unreadable(FORMAT, t('en-tête trop court'));
  const byte = (at: number) => bytes[at] ?? 0;
  const word = (at: number) => byte(at) | (byte(at + 1) << 8);
  const type = byte(2);
  const kind = type & ~PACKED;
  if (![MAPPED, TRUE_COLOR, GRAY].includes(kind) || type > GRAY + PACKED)
    throw unreadable(FORMAT, t('type {type} non pris en charge', { type }));
  const [width, height, bits, descriptor] = [word(12), word(14), byte(16), byte(17)];
  checkSize(FORMAT, width, height);

  const count = width * height;
  const size = Math.max(1, Math.ceil(bits / 8));
  let at = HEADER + byte(0);
  let map = new Uint8Array();
  if (byte(1) === 1) {
    const [first, entries, entryBits] = [word(3), word(5), byte(7)];
    map = new Uint8Array(4 * (first + entries));
    for (let index = first; index < first + entries; index++, at += Math.ceil(entryBits / 8))
      readColor(bytes, at, entryBits, map, 4 * index);
  }

  const left = bytes.length - at;
  if (!(type & PACKED) && left < count * size) throw unreadable(FORMAT, t('données incomplètes'));
  const cutShort = () => unreadable(FORMAT, t('données RLE incomplètes'));
  if (type & PACKED && left < Math.ceil(count / LONGEST_PACKET) * (1 + size)) throw cutShort();

  const image = emptyImage(width, height);
  const { pixels } = image;
  const hasAlpha = (descriptor & ALPHA_BITS) !== 0 || bits === 16;
  function readPixel(from: number, to: number) {
    if (kind === MAPPED) {
      const entry = 4 * (size === 2 ? word(from) : byte(from));
      for (let part = 0; part < 4; part++) pixels[to + part] = map[entry + part] ?? (part === 3 ? 255 : 0);
    } else if (kind === GRAY) {
      pixels.fill(byte(from), to, to + 3);
      pixels[to + 3] = bits === 16 ? byte(from + 1) : 255;
    } else readColor(bytes, from, bits, pixels, to);
    if (!hasAlpha) pixels[to + 3] = 255;
  }

  const step = descriptor & FROM_RIGHT ? -4 : 4;
  let [row, column, to] = [0, width, 0];
  /** Where the next stored pixel belongs. */
  function nextPlace() {
    if (column === width) {
      const line = descriptor & FROM_TOP ? row : height - 1 - row;
      to = 4 * (line * width + (descriptor & FROM_RIGHT ? width - 1 : 0));
      row++;
      column = 0;
    } else to += step;
    column++;
    return to;
  }

  if (!(type & PACKED)) {
    for (let done = 0; done < count; done++, at += size) readPixel(at, nextPlace());
    return image;
  }
  for (let done = 0; done < count; ) {
    if (at >= bytes.length) throw cutShort();
    const packet = byte(at++);
    const end = Math.min(count, done + (packet & 127) + 1);
    const isRun = packet > 127;
    for (; done < end; done++) {
      readPixel(at, nextPlace());
      if (!isRun) at += size;
    }
    if (isRun) at += size;
  }
  return image;
}

/** Writes the RGBA values of a stored colour. */
function readColor(bytes: Uint8Array, from: number, bits: number, pixels: Uint8Array, to: number) {
  const byte = (at: number) => bytes[from + at] ?? 0;
  pixels[to + 3] = bits === 32 ? byte(3) : 255;
  if (bits === 15 || bits === 16) {
    const value = byte(0) | (byte(1) << 8);
    for (let part = 0; part < 3; part++) pixels[to + part] = Math.round((((value >> (10 - 5 * part)) & 31) * 255) / 31);
  } else if (bits === 8) pixels.fill(byte(0), to, to + 3);
  else for (let part = 0; part < 3; part++) pixels[to + part] = byte(2 - part);
}
