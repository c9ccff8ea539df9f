import { activeCommands } from '../../../core/batch/activeCommands';
import type { FileOptions } from '../../../core/batch/options';
import { isConversion, isPdfOutput, stemOf } from '../../../core/batch/outputs';
import { type BuildPass, type Pass, passesOf, withRoomFirst } from '../../../core/batch/passes';
import type { BatchRange } from '../../../core/batch/range';
import { profileOptions } from '../../../core/creationProfiles/profileOptions';
import { hasBates } from '../../../core/decorations/bates';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { unlessAborted } from '../workers/unlessAborted';
import { buildPass } from './buildPass';
import type { FileInWork, FileWatch } from './fileInWork';

export interface BatchResult {
  /** One, or one for each page. */
  files: Uint8Array[];
  pageCount: number;
  /** So many pages took a number. */
  numbered: number;
  /** What was done, and what wasn't, for the user. */
  notes: string[];
}

export interface ProcessWatch extends FileWatch {
  /** How many pages have got their numbers before this file. Asked only when its pages get some, and may wait for others. */
  pagesBefore?(): Promise<number>;
}

/** A file that has gone through some of its passes. */
interface Worked {
  file: FileInWork;
  pageCount: number;
  numbered?: number | undefined;
  notes: string[];
}
