import type { SaveCause } from '../../core/saving/saveFailure';

/** How far a write had come, in this order. Up to `verify` nothing but a temporary file has been touched. */
export type WriteStage = 'check' | 'folder' | 'temp' | 'write' | 'verify' | 'replace' | 'inPlace';

export interface WriteFacts {
  reason: SaveCause;
  /** Of the system, or "EBADPDF", "EVERIFY", "UNKNOWN". */
  code: string;
  stage: WriteStage;
  /** How often the new file was to take the old one's place. */
  attempts: number;
  /** Where the copy of the former file is, when it could not be put back. */
  backup?: string;
}

/** A file that was not written. Without a backup the former file is as it was. */
export class WriteError extends Error implements WriteFacts {
  override readonly name = 'WriteError';
  readonly reason: SaveCause;
  readonly code: string;
  readonly stage: WriteStage;
  readonly attempts: number;
  readonly backup?: string;

  constructor({ reason, code, stage, attempts, backup }: WriteFacts) {
    super(`${reason} (${code}, ${stage})`);
    this.reason = reason;
    this.code = code;
    this.stage = stage;
    this.attempts = attempts;
    if (backup) this.backup = backup;
  }
}
