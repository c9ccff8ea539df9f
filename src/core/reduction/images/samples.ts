// Samples of 8 bits, as images hold them, and the pixels of a browser.
import type { Size } from '../../geometry/geometry';
import type { RasterImage } from '../../pictures/rasterImage';

const MOST_COLORS = 256;
const LOOKED_AT = 20_000;
const FLAT_SHARE = 0.7;

/** Whether it is a drawing or a picture of a screen, which a JPEG file would blur. */
export const isDrawing = (samples: Uint8Array, components: 1 | 3) =>
  components === 1 ? isFlat(samples) : fewColors(samples);

function fewColors(samples: Uint8Array): boolean {
  const colors = new Set<number>();
  const step = 3 * Math.max(1, Math.floor(samples.length / 3 / LOOKED_AT));
  for (let at = 0; at < samples.length && colors.size <= MOST_COLORS; at += step) {
    const [red = 0, green = 0, blue = 0] = samples.subarray(at, at + 3);
    colors.add((red << 16) | (green << 8) | blue);
  }
  return colors.size <= MOST_COLORS;
}

/** Most pixels are as the one before them. Photographs in grey have few colours as well. */
function isFlat(samples: Uint8Array): boolean {
  const step = Math.max(1, Math.floor(samples.length / LOOKED_AT));
  let [same, all] = [0, 0];
  for (let at = 1; at < samples.length; at += step, all++) {
    if (samples[at] === samples[at - 1]) same++;
  }
  return same > FLAT_SHARE * all;
}

/** Opaque pixels, each of which is the mean of `step` by `step` of the image. */
export function toRgba(
  samples: Uint8Array,
  components: 1 | 3,
  { width: columns, height: rows }: Size,
  step = 1,
): RasterImage {
  const [width, height] = [Math.ceil(columns / step), Math.ceil(rows / step)];
  const pixels = new Uint8Array(4 * width * height).fill(255);
  const sums = new Float64Array(components * width);
  for (let y = 0; y < height; y++) {
    const [top, bottom] = [y * step, Math.min((y + 1) * step, rows)];
    sums.fill(0);
    for (let row = top; row < bottom; row++) {
      let at = row * columns * components;
      for (let x = 0; x < width; x++) {
        const end = at + components * Math.min(step, columns - x * step);
        for (; at < end; at += components) {
          for (let part = 0; part < components; part++)
            sums[x * components + part] = (sums[x * components + part] as number) + (samples[at + part] as number);
        }
      }
    }
    for (let x = 0; x < width; x++) {
      const count = (bottom - top) * Math.min(step, columns - x * step);
      for (let part = 0; part < 3; part++) {
        const sum = sums[x * components + (components === 1 ? 0 : part)] as number;
        pixels[4 * (y * width + x) + part] = Math.round(sum / count);
      }
    }
  }
  return { width, height, pixels };
}

export function toSamples({ pixels }: RasterImage, components: 1 | 3): Uint8Array<ArrayBuffer> {
  const samples = new Uint8Array((pixels.length / 4) * components);
  for (let from = 0, to = 0; from < pixels.length; from += 4) {
    for (let part = 0; part < components; part++) samples[to++] = pixels[from + part] as number;
  }
  return samples;
}
