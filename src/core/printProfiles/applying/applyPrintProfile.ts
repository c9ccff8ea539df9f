import { buildPdfDetailed } from '../../build/buildPdf';
import { EMPTY_EXTRAS } from '../../document/extras';
import { pagesFromSource } from '../../document/pageRef';
import { DEFAULT_FLATTEN } from '../../flattening/flattenChoice';
import { openPdf } from '../../pdf/openPdf';
import type { ImageCodec } from '../../pictures/imageCodec';
import { jobDocumentName } from '../printNames';
import type { PrintProfile } from '../printProfile';

export interface ProfileResources {
  /** Under which the print was sent, or the name of its document. */
  jobName: string;
  /** Files that the profile names. One that is absent could not be read, and a note says so. */
  letterhead?: Uint8Array | undefined;
  merge?: Uint8Array | undefined;
  codec?: ImageCodec;
  date?: Date;
}

export interface AppliedProfile {
  /** Finished, but not yet signed. */
  bytes: Uint8Array;
  pageCount: number;
  /** What could not be done, for the user. */
  notes: string[];
}

/** Makes of a received print the PDF that the profile describes. */
export async function applyPrintProfile(
  pdf: Uint8Array,
  profile: PrintProfile,
  { jobName, codec }: ProfileResources,
): Promise<AppliedProfile> {
  const doc = await openPdf(pdf);
  const pages = pagesFromSource('job', doc.getPageCount());
  const { bytes } = await buildPdfDetailed(new Map([['job', pdf]]), pages, {
    extras: { ...EMPTY_EXTRAS, info: { ...profile.info, title: profile.info.title || jobDocumentName(jobName) } },
    flatten: DEFAULT_FLATTEN,
    ...(codec && { codec }),
  });
  return { bytes, pageCount: pages.length, notes: [] };
}
