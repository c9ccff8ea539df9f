/**
 * Pixels of red, green, blue and opacity that were seen on white paper get the colour and the opacity that look the same
 * there: white becomes clear.
 */
export function whiteToAlpha(pixels: Uint8Array | Uint8ClampedArray) {
  for (let at = 0; at < pixels.length; at += 4) {
    const [red = 0, green = 0, blue = 0] = [pixels[at], pixels[at + 1], pixels[at + 2]];
    const alpha = 255 - Math.min(red, green, blue);
    pixels[at + 3] = alpha;
    if (alpha === 0) continue;
    pixels[at] = Math.round(255 - ((255 - red) * 255) / alpha);
    pixels[at + 1] = Math.round(255 - ((255 - green) * 255) / alpha);
    pixels[at + 2] = Math.round(255 - ((255 - blue) * 255) / alpha);
  }
}
