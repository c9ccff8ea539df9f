import { t } from '../../i18n';
import { bytesToNumber, standsAt } from '../../pdf/strings';
import { checkSize, emptyImage, type RasterImage, unreadable } from '../../pictures/rasterImage';
import { unpackBits } from '../packing/unpackBits';

const FORMAT = 'PSD';
const HEADER = 26;
const [GRAY, RGB, CMYK] = [1, 3, 4];
const [PLAIN, PACKED] = [0, 1];
/** Of packed rows. */
const LARGEST_RATIO = 64;

/** The picture of a Photoshop file, without its layers. Fails with a sentence for the user. */
export function decodePsd(bytes: Uint8Array): RasterImage {
  const number = (at: number, length: number) => bytesToNumber(bytes, at, at + length);
  if (bytes.length < HEADER || !standsAt(bytes, '8BPS', 0) || number(4, 2) !== 1)
    throw unreadable(FORMAT, t('signature absente (seul le PSD version 1 est lu)'));
  const [channels, height, width] = [number(12, 2), number(14, 4), number(18, 4)];
  const [depth, mode] = [number(22, 2), number(24, 2)];
  if (depth !== 8) throw unreadable(FORMAT, t('{depth} bits par couche non pris en charge', { depth }));
  if (![GRAY, RGB, CMYK].includes(mode))
    throw unreadable(FORMAT, t('mode de couleur {mode} non pris en charge', { mode }));

  const resources = HEADER + 4 + number(HEADER, 4);
  const layers = resources + 4 + number(resources, 4);
  const compressionAt = layers + 4 + number(layers, 4);
  const at = compressionAt + 2;
  const cutShort = () => unreadable(FORMAT, t('données incomplètes'));
  if (at > bytes.length) throw cutShort();
  const compression = number(compressionAt, 2);
  checkSize(FORMAT, width, height);
  if (compression !== PLAIN && compression !== PACKED)
    throw unreadable(FORMAT, t('compression {compression} non prise en charge', { compression }));

  // For each channel, for each of its rows: how many bytes it takes. They stand before the rows.
  const rows = channels * height;
  const isPacked = compression === PACKED;
  const lengthOf = (row: number) => (isPacked ? number(at + 2 * row, 2) : width);
  let end = at + (isPacked ? 2 * rows : 0);
  for (let row = 0; row < rows; row++) {
    const length = lengthOf(row);
    end += length;
    if (end > bytes.length || length * LARGEST_RATIO < width) throw cutShort();
  }

  const image = emptyImage(width, height);
  const { pixels } = image;
  const colors = mode === GRAY ? 1 : mode === RGB ? 3 : 4;
  // Further channels are stored selections, unless the number of layers is negative.
  const hasAlpha = mode !== CMYK && number(layers, 4) > 4 && number(layers + 4, 4) > 0 && number(layers + 8, 1) > 127;
  const used = Math.min(channels, colors + Number(hasAlpha)) * height;
  const line = new Uint8Array(width);
  for (let row = 0, from = at + (isPacked ? 2 * rows : 0); row < used; row++) {
    const data = bytes.subarray(from, from + lengthOf(row));
    from += data.length;
    if (isPacked) unpackBits(data, line.fill(0));
    else line.set(data);
    const channel = Math.floor(row / height);
    const place = channel === colors ? 3 : channel;
    for (let x = 0, to = 4 * (row % height) * width + place; x < width; x++, to += 4) pixels[to] = line[x] as number;
  }
  finishColors(pixels, mode, hasAlpha && channels > colors);
  return image;
}

/** Until here the pixels hold the channels as they are stored. */
function finishColors(pixels: Uint8Array, mode: number, hasAlpha: boolean) {
  for (let at = 0; at < pixels.length; at += 4) {
    const alpha = (pixels[at + 3] as number) / 255;
    if (mode === GRAY) pixels[at + 1] = pixels[at + 2] = pixels[at] as number;
    for (let part = at; part < at + 3; part++) {
      const value = pixels[part] as number;
      // Inks are stored inverted: 255 is none. Other colours lie on white already, as far as they are transparent.
      if (mode === CMYK) pixels[part] = Math.round(value * alpha);
      else if (hasAlpha && alpha > 0) pixels[part] = Math.round(Math.max(0, value - 255 * (1 - alpha)) / alpha);
    }
    if (!hasAlpha) pixels[at + 3] = 255;
  }
}
