import type { OptimizeCounts, OptimizeOptions, ReductionReport } from '../../reduction/reduction';
import { rebuildFile } from './rebuildFile';

export interface OptimizeResult extends OptimizeCounts {
  bytes: Uint8Array;
  before: number;
  after: number;
  /** These are the given bytes: they could not be made fewer. */
  unchanged: boolean;
}

const NOTHING_DONE: OptimizeCounts = {
  cleaned: null,
  stripped: 0,
  embeddedFonts: 0,
  bilevel: 0,
  removedObjects: 0,
  mergedObjects: 0,
  compressedStreams: 0,
};

/** Makes a finished file lighter, without touching the resolution of its pictures. */
export async function optimizePdf(
  given: Uint8Array,
  { password, ...reduce }: OptimizeOptions & { password?: string } = {},
): Promise<OptimizeResult> {
  const before = given.length;
  const { bytes, reduced } = await rebuildFile(given, password, { reduce });
  const { reduced: _reduced, kept: _kept, saved: _saved, ...counts } = reduced as ReductionReport;
  // A cleaned file is never the old one: that may still hold what earlier saves had removed.
  const hasToChange = counts.cleaned || counts.stripped || counts.embeddedFonts;
  if (bytes.length >= before && !hasToChange)
    return { ...NOTHING_DONE, bytes: given, before, after: before, unchanged: true };
  return { ...counts, bytes, before, after: bytes.length, unchanged: false };
}
