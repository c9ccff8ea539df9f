import { clamp } from '../../../shared/clamp';
import type { DownsampleSettings } from '../reduction';

export const DOWNSAMPLE_PRESETS = {
  screen: { dpi: 100, quality: 0.7, packs: true },
  balanced: { dpi: 150, quality: 0.8 },
  print: { dpi: 300, quality: 0.9 },
} as const satisfies Record<string, DownsampleSettings>;

/** Of received prints, by the resolution that their profile asks for. */
export const JPEG_QUALITY: Readonly<Record<number, number>> = { 150: 0.8, 300: 0.9, 600: 0.92 };

const JPX_RATIO_BEST = 4;
const JPX_RATIO_WORST = 100;
const LOWEST_QUALITY = 0.1;

/** How many times smaller a picture of this quality becomes as JPEG 2000. */
export function jpxRatio(quality: number): number {
  const loss = (1 - clamp(Number.isFinite(quality) ? quality : 0.75, LOWEST_QUALITY, 1)) / (1 - LOWEST_QUALITY);
  return Math.round(10 * JPX_RATIO_BEST * (JPX_RATIO_WORST / JPX_RATIO_BEST) ** loss) / 10;
}
