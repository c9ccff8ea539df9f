import type { PrintStandard } from '../../metadata/standard';

/** An ICC profile that describes how the printer prints. */
export interface OutputProfile {
  bytes: Uint8Array;
  /** As the user sees it. */
  name: string;
}

/** What is asked of a copy for a printer, an engineer or the patent office. */
export interface PrintCopy {
  standard: PrintStandard;
  /** For standards that embed one; ours when absent. */
  profile?: OutputProfile;
  /** The program that the file names as its maker; that of the document when absent. */
  creator?: string;
}

/** Whether a standard wants the printer's profile. The others only name a way of printing, if any. */
export const embedsProfile = (standard: PrintStandard) => /^X-(1a|3|4|5g)$/.test(standard);

export interface StandardExportReport {
  standard: PrintStandard;
  /** What the copy has corrected, for the user. */
  fixed: string[];
  /** What is left to be looked at. */
  issues: string[];
}
