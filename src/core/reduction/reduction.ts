// What is asked of a copy that is to be light, and what came of it.
import type { CleanOptions, CleanReport } from '../cleaning/cleanOptions';
import type { BilevelMethod } from './blackWhite/bilevelMethods';

/** For one kind of pictures. */
export interface DownsampleSettings {
  /** What they are brought to, in pixels per inch. */
  dpi: number;
  /** From 0.1 to 1. */
  quality: number;
  /** Only images finer than this are reduced. 1.25 times `dpi` when absent. */
  above?: number;
  /** Photographs stored without loss become JPEG files, however coarse they are. */
  packs?: boolean;
  method?: 'bicubic' | 'average' | 'subsample';
  compression?: 'auto' | 'jpeg' | 'jpx' | 'jpxlossy' | 'zip';
}

/** The settings are those of coloured pictures. */
export interface DownsampleOptions extends DownsampleSettings {
  /** False leaves coloured pictures as they are. */
  color?: boolean;
  /** Null leaves grey ones as they are; absent, they are treated as coloured ones. */
  gray?: DownsampleSettings | null;
}

export interface OptimizeOptions {
  clean?: CleanOptions;
  /** In the place of every picture. */
  images?: 'placeholders' | 'remove' | null;
  /** The fonts that are to be embedded: all that this computer has, or those whose names the user has typed. */
  embed?: 'all' | { list: string } | null;
  bilevel?: BilevelMethod | null;
}

export interface OptimizeCounts {
  cleaned: CleanReport | null;
  stripped: number;
  embeddedFonts: number;
  bilevel: number;
  removedObjects: number;
  mergedObjects: number;
  compressedStreams: number;
}

export interface Reduction extends OptimizeOptions {
  /** Null when the resolution of pictures stays. */
  downsample?: DownsampleOptions | null;
}

export interface ReductionReport extends OptimizeCounts {
  /** Of the pictures that were finer than asked, so many became smaller. */
  reduced: number;
  kept: number;
  /** The file would be larger by so many bytes without all this. */
  saved: number;
}
