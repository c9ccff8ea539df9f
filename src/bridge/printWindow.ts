import type { CloudService, PrintProfile } from '../core/printProfiles/printProfile';
import { type Argument, event, given, listOf, message, request, text } from './member';

/** A received print that waits for its user. */
export interface PrintJobSummary {
  id: string;
  /** Of the printed document. */
  name: string;
  jobName: string;
  /** 0 when it can't be read. */
  pages: number;
}

export interface StoredProfiles {
  profiles: PrintProfile[];
  /** Of the profile that is applied to each print. */
  defaultId: string;
}

export interface PrintSettings extends StoredProfiles {
  /** The folders that there are on this computer. */
  cloud: Partial<Record<CloudService, string>>;
  documents: string;
  /** Passwords can be kept. */
  passwordsStored: boolean;
}

export interface PrintRunResult {
  ok: boolean;
  /** The PDF, once it is written. */
  path?: string;
  message: string;
  /** What could not be done. */
  notes: string[];
}

/** The core makes it complete: the page would load a megabyte for that. */
const profile = given<PrintProfile>();
const profiles: Argument<StoredProfiles, { profiles: unknown[]; defaultId: string }> = value => {
  const { profiles, defaultId }: Partial<StoredProfiles> = Object(value);
  return { profiles: listOf(profile)(profiles), defaultId: text()(defaultId) };
};

/** What the print window asks of the core. Other pages have none of it: there are passwords in the profiles. */
export const printWindowMembers = {
  /** id of a print; null when the core has it no longer */
  printJob: request(text()).answers<PrintJobSummary | null>(),
  printSettings: request().answers<PrintSettings>(),
  savePrintProfiles: request(profiles).answers<void>(),
  /** id of a print, the profile to apply */
  runPrintJob: request(text(), profile).answers<PrintRunResult>(),
  /** id of a print, which opens as it came */
  openPrintRaw: request(text()).answers<void>(),
  closePrintWindow: message(),
  /** From now on the page is asked before its window closes, by the next one. */
  guardPrintWindow: message(),
  onPrintCloseAsked: event(),
};
