import { forbidsObjectStreams } from '../document/forbidsObjectStreams';
import { rewritePdf } from '../forms/rewritePdf';
import { type PDFDocument, PDFHeader } from '../pdf/pdflib';
import { FIRST_WITH_OBJECT_STREAMS } from '../pdf/version';
import { optimize } from './optimize';
import type { OptimizeCounts, OptimizeOptions } from './reduction';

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

/** A finished file made lighter, as protected as it was. */
export async function optimizePdf(
  given: Uint8Array,
  { password, ...options }: OptimizeOptions & { password?: string } = {},
): Promise<OptimizeResult> {
  const before = given.length;
  const { bytes, report } = await rewritePdf(given, password, doc => {
    allowObjectStreams(doc);
    return optimize(doc, options);
  });
  // A cleaned file is never the old one: that may still hold what earlier saves had removed.
  const hasToChange = report.cleaned || report.stripped || report.embeddedFonts;
  if (bytes.length >= before && !hasToChange)
    return { ...NOTHING_DONE, bytes: given, before, after: before, unchanged: true };
  return { ...report, bytes, before, after: bytes.length, unchanged: false };
}

function allowObjectStreams(doc: PDFDocument) {
  const { context } = doc;
  if (!forbidsObjectStreams(doc) && context.header.getVersionString() < FIRST_WITH_OBJECT_STREAMS)
    context.header = PDFHeader.forVersion(1, 5);
}
