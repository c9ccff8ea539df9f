import type { BatesReport } from '../../../core/bates/report';
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import type { Platform } from '../../platform/platform';

export interface BatesFile {
  name: string;
  location: string;
}

export interface BatesJob {
  files: readonly BatesFile[];
  settings: HeaderFooterSettings;
  /** The plan's name; empty for none. */
  plan: string;
  /** After the last job of the plan, wherever that has ended by now: the settings' own starts don't count. */
  goesOn: boolean;
  /** Null for the folder of each file. */
  folder: string | null;
  naming: 'keep' | 'affix' | 'bates';
  prefix: string;
  suffix: string;
  overwrite: boolean;
  /** The pages make room for the header and footer. */
  shrink: boolean;
  /** The PDFs within portfolios are numbered. */
  portfolios: boolean;
  /** Null for no journal; an empty text for the folder of the results. */
  journalFolder: string | null;
}

export interface BatesWatch {
  signal: AbortSignal;
  /** By the file's place in the list. */
  onStatus(index: number, status: BatchFileStatus): void;
}

/** Numbers the pages of all files in one sequence. What failed stands in the report. */
export type RunBatesJob = (platform: Platform, job: BatesJob, watch: BatesWatch) => Promise<BatesReport>;
