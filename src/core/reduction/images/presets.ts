import { clamp } from '../../../shared/clamp';
import type { DownsampleOptions } from '../reduction';

export const DOWNSAMPLE_PRESETS = {
  screen: { dpi: 100, quality: 0.7 },
  balanced: { dpi: 150, quality: 0.8 },
  print: { dpi: 300, quality: 0.9 },
} as const satisfies Record<string, DownsampleOptions>;

const JPX_RATIO_BEST = 4;
const JPX_RATIO_WORST = 100;

/** How many times smaller than its pixels a JPEG 2000 picture with losses is to be. */
export function jpxRatio(quality: number) {
  const kept = clamp(Number.isFinite(quality) ? quality : 0.75, 0.1, 1);
  const ratio = JPX_RATIO_BEST * (JPX_RATIO_WORST / JPX_RATIO_BEST) ** ((1 - kept) / 0.9);
  return Math.round(ratio * 10) / 10;
}
