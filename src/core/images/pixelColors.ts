// Of pixels of red, green, blue and opacity, seen on white paper.

export type Pixels = Uint8Array | Uint8ClampedArray;
export type ColorMode = 'color' | 'gray' | 'bw';

/** One of the colours of a pixel. */
export function onWhite(pixels: Pixels, at: number, alphaAt: number) {
  const [value, alpha] = [pixels[at] as number, pixels[alphaAt] as number];
  return alpha === 255 ? value : Math.round((value * alpha) / 255 + 255 * (1 - alpha / 255));
}

/** How bright a pixel is, from 0 to 255: its brightness is seen on white, and rounded once. */
export function blendedLuma(pixels: Pixels, at: number) {
  const opacity = (pixels[at + 3] as number) / 255;
  const light =
    0.299 * (pixels[at] as number) + 0.587 * (pixels[at + 1] as number) + 0.114 * (pixels[at + 2] as number);
  return Math.floor(light * opacity + 255 * (1 - opacity) + 0.5);
}

/** Changes them in place. In black and white, what is darker than `threshold` becomes black. */
export function convertColors(pixels: Pixels, mode: ColorMode, threshold = 160) {
  if (mode === 'color') return;
  for (let at = 0; at < pixels.length; at += 4) {
    const light = blendedLuma(pixels, at);
    const value = mode === 'gray' ? light : light < threshold ? 0 : 255;
    pixels[at] = pixels[at + 1] = pixels[at + 2] = value;
    pixels[at + 3] = 255;
  }
}
