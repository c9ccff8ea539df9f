import type { TiffDirectory } from './tiffDirectory';
import { COLORS, type TiffLayout, unknownColors } from './tiffLayout';

/** Writes the RGBA values of so many pixels, whose samples begin at `from`. */
export type PaintRow = (source: Uint8Array, from: number, pixels: Uint8Array, to: number, count: number) => void;

const [ASSOCIATED, SEPARATE] = [1, 2];

/** By what the samples mean. Fails with a sentence for the user when we don't know it. */
export function rowPainter(directory: TiffDirectory, layout: TiffLayout): PaintRow {
  const paint = colorPainter(directory, layout);
  const { samples } = layout;
  const more = directory.numbers('extraSamples');
  const place = more.findIndex(kind => kind === ASSOCIATED || kind === SEPARATE);
  if (place < 0) return paint;
  const alphaAt = samples - more.length + place;
  const isAssociated = more[place] === ASSOCIATED;
  return (source, from, pixels, to, count) => {
    paint(source, from, pixels, to, count);
    for (let pixel = to, at = from + alphaAt; pixel < to + 4 * count; pixel += 4, at += samples) {
      const alpha = source[at] as number;
      pixels[pixel + 3] = alpha;
      if (!isAssociated || alpha === 0) continue;
      for (let part = pixel; part < pixel + 3; part++)
        pixels[part] = Math.min(255, Math.round(((pixels[part] as number) * 255) / alpha));
    }
  };
}

function colorPainter(directory: TiffDirectory, { colors, samples, bits }: TiffLayout): PaintRow {
  switch (colors) {
    case COLORS.whiteIsZero:
    case COLORS.blackIsZero: {
      const inverted = colors === COLORS.whiteIsZero ? 255 : 0;
      return (source, from, pixels, to, count) => {
        for (let pixel = to, at = from; pixel < to + 4 * count; pixel += 4, at += samples) {
          const value = (source[at] as number) ^ inverted;
          pixels[pixel] = value;
          pixels[pixel + 1] = value;
          pixels[pixel + 2] = value;
          pixels[pixel + 3] = 255;
        }
      };
    }
    case COLORS.rgb:
      return (source, from, pixels, to, count) => {
        for (let pixel = to, at = from; pixel < to + 4 * count; pixel += 4, at += samples) {
          pixels[pixel] = source[at] as number;
          pixels[pixel + 1] = source[at + 1] as number;
          pixels[pixel + 2] = source[at + 2] as number;
          pixels[pixel + 3] = 255;
        }
      };
    case COLORS.palette: {
      const palette = tiffPalette(directory);
      return (source, from, pixels, to, count) => {
        for (let pixel = to, at = from; pixel < to + 4 * count; pixel += 4, at += samples) {
          for (let part = 0; part < 3; part++)
            pixels[pixel + part] = palette[(part << bits) + (source[at] as number)] ?? 0;
          pixels[pixel + 3] = 255;
        }
      };
    }
    case COLORS.cmyk:
      return (source, from, pixels, to, count) => {
        for (let pixel = to, at = from; pixel < to + 4 * count; pixel += 4, at += samples) {
          const light = (255 - (source[at + 3] as number)) / 255;
          for (let part = 0; part < 3; part++)
            pixels[pixel + part] = Math.round((255 - (source[at + part] as number)) * light);
          pixels[pixel + 3] = 255;
        }
      };
    case COLORS.ycc:
      return yccPainter(directory.numbers('blackAndWhite'), samples);
    default:
      throw unknownColors(colors);
  }
}

/** All reds, greens and blues of 0 to 255. */
export function tiffPalette(directory: TiffDirectory): number[] {
  const values = directory.numbers('palette');
  // The colours of a palette have 16 bits; some writers forget it.
  return values.every(value => value < 256) ? values : values.map(value => Math.round(value / 257));
}

/** Which values are black and white, and which are no colour and the most of it, for each sample. */
function yccPainter(range: readonly number[], samples: number): PaintRow {
  const [black = 0, white = 255, noBlue = 128, mostBlue = 255, noRed = 128, mostRed = 255] = range;
  const [lumaScale, blueScale, redScale] = [255 / (white - black), 127 / (mostBlue - noBlue), 127 / (mostRed - noRed)];
  return (source, from, pixels, to, count) => {
    // Such an array rounds, and keeps within 0 and 255.
    const row = new Uint8ClampedArray(pixels.buffer, pixels.byteOffset + to, 4 * count);
    for (let pixel = 0, at = from; pixel < row.length; pixel += 4, at += samples) {
      const luma = ((source[at] as number) - black) * lumaScale;
      const blue = ((source[at + 1] as number) - noBlue) * blueScale;
      const red = ((source[at + 2] as number) - noRed) * redScale;
      row[pixel] = luma + 1.402 * red;
      row[pixel + 1] = luma - 0.344136 * blue - 0.714136 * red;
      row[pixel + 2] = luma + 1.772 * blue;
      row[pixel + 3] = 255;
    }
  };
}
